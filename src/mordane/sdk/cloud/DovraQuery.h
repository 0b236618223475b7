#pragma once
#include <algorithm>

#include "mordane/sdk/cloud/DovraObject.h"

namespace Mordane {

// What a query asks for: one page of the records that meet all conditions, in this order.
struct DovraCompositionalCondition {
  DovraMap conditions;  // by field: its value, or a map such as {"$in": [...]}; fields may repeat
  std::vector<std::string> order, includes, keys;
  int skip = 0, limit = 100;
  bool includeACL = false;

  void AddEquality(const std::string& key, DovraValue value);  // replaces an earlier one for this key
  DovraValue Encode() const;                                   // none without conditions
  DovraMap GetParameters() const;
};

// The setters of all queries; each returns the query.
template <class Query>
class DovraConditions {
 public:
  Query& WhereEqualTo(const std::string& key, DovraValue value) {
    condition.AddEquality(key, std::move(value));
    return Self();
  }
  // `comparison` is one of "$ne", "$in", "$nin", "$all", "$exists", "$size", "$gt", "$gte", "$lt" and "$lte".
  Query& Where(const std::string& key, const char* comparison, DovraValue value) {
    return Add(key, {{comparison, std::move(value)}});
  }
  Query& WhereContainedIn(const std::string& key, DovraList values) { return Where(key, "$in", std::move(values)); }
  Query& WhereMatches(const std::string& key, const std::string& pattern, const std::string& options = "") {
    return options.empty() ? Where(key, "$regex", pattern) : Add(key, {{"$regex", pattern}, {"$options", options}});
  }
  Query& WhereNear(const std::string& key, DovraGeoPoint point, std::optional<double> maxDistance = {}) {
    if (!maxDistance) return Where(key, "$nearSphere", point);
    return Add(key, {{"$nearSphere", point}, {"$maxDistance", *maxDistance}});
  }
  Query& WhereWithinBox(const std::string& key, DovraGeoPoint southwest, DovraGeoPoint northeast) {
    return Where(key, "$within", DovraMap{{"$box", DovraList{southwest, northeast}}});
  }

  Query& OrderByDescending(const std::string& key) {
    condition.order.clear();
    return AddDescendingOrder(key);
  }
  Query& AddDescendingOrder(const std::string& key) { return Append(condition.order, "-" + key); }
  // Also fetches the data of the records to which this field refers.
  Query& Include(const std::string& key) { return Append(condition.includes, key); }
  // Fetches only the selected fields.
  Query& Select(const std::string& key) { return Append(condition.keys, key); }
  Query& Skip(int count) {
    condition.skip = count;
    return Self();
  }
  Query& Limit(int count) {
    condition.limit = count;
    return Self();
  }

  DovraCompositionalCondition condition;

 private:
  Query& Self() { return static_cast<Query&>(*this); }
  Query& Add(const std::string& key, DovraMap comparison) {
    condition.conditions.emplace_back(key, std::move(comparison));
    return Self();
  }
  Query& Append(std::vector<std::string>& list, const std::string& key) {
    if (std::ranges::count(list, key) == 0) list.push_back(key);
    return Self();
  }
};

struct DovraUserQueryCondition : DovraConditions<DovraUserQueryCondition> {};

// Returns the "results" of a reply. Throws if the reply has no such list.
inline const DovraList& ResultsOf(const DovraValue& reply) {
  if (!reply["results"].As<DovraList>()) throw std::runtime_error("the reply of the cloud has no results");
  return reply["results"].Elements();
}

template <class T>
Task<std::vector<std::shared_ptr<T>>> ReadResults(std::string className, Task<DovraValue> request) {
  const DovraValue reply = co_await request;
  std::vector<std::shared_ptr<T>> records;
  for (const DovraValue& data : ResultsOf(reply)) records.push_back(DovraObject::Decode<T>(className, data.Entries()));
  co_return records;
}

// A query over the records of one class. It need not outlive the tasks that it starts.
template <class T = DovraObject>
class DovraQuery : public DovraConditions<DovraQuery<T>> {
 public:
  explicit DovraQuery(const std::string& name) : DovraQuery(name, "classes/" + PercentEncode(name)) {}
  DovraQuery(std::string name, std::string path) : className(std::move(name)), endpoint(std::move(path)) {}

  Task<std::vector<std::shared_ptr<T>>> Find() const {
    return ReadResults<T>(className, DovraHttpClient::Get({endpoint, {}, this->condition.GetParameters()}));
  }
  Task<int> Count() const {
    DovraMap parameters = this->condition.GetParameters();
    parameters.Set("limit", 0);
    parameters.Set("count", 1);
    const DovraValue reply = co_await DovraHttpClient::Get({endpoint, {}, std::move(parameters)});
    co_return reply["count"].Int();
  }
  Task<std::shared_ptr<T>> Get(std::string objectId) const {
    const auto record = DovraObject::Decode<T>(className, {{"objectId", Require(objectId, "objectId")}});
    co_await record->Fetch({}, this->condition.includes);
    co_return record;
  }

 private:
  std::string className, endpoint;
};

}  // namespace Mordane
