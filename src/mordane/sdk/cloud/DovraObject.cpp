#include "mordane/sdk/cloud/DovraObject.h"

#include <filesystem>

#include "mordane/engine/Strings.h"
#include "mordane/engine/files/File.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/cloud/DovraUser.h"

namespace Mordane {

namespace {

template <class T>
std::shared_ptr<DovraObject> Make() {
  return std::make_shared<T>();
}

struct Classes {
  std::map<std::string, std::shared_ptr<DovraObject> (*)()> makers = {
      {"_User", Make<QirUser>}, {"_File", Make<DovraFile>}, {"_FriendshipRequest", Make<DovraFriendshipRequest>}};
};

bool IsReserved(std::string_view key) {
  return key == "objectId" || key == "createdAt" || key == "updatedAt" || key == "className";
}

void ForEachRecord(const DovraValue& value, FunctionRef<void(const std::shared_ptr<DovraObject>&)> use) {
  if (const auto record = value.Object()) use(record);
  for (const DovraValue& element : value.Elements()) ForEachRecord(element, use);
  for (const auto& [key, field] : value.Entries()) ForEachRecord(field, use);
}

bool Holds(const DovraList& list, const DovraValue& value) {
  const auto record = value.Object();
  const bool isNew = record && record->ObjectId.empty();  // new records all have the same JSON
  return std::ranges::any_of(
      list, [&](const DovraValue& one) { return isNew ? one.Object() == record : one.ToJson() == value.ToJson(); });
}

DovraValue Sum(const DovraValue& a, const DovraValue& b) {
  const auto isFraction = [](const DovraValue& number) { return number.As<float>() || number.As<double>(); };
  if (isFraction(a) || isFraction(b)) return a.Number() + b.Number();
  const int64_t sum = a.Long() + b.Long();
  return std::in_range<int32_t>(sum) ? DovraValue(static_cast<int32_t>(sum)) : DovraValue(sum);
}

DovraACL DecodeAccess(const DovraValue& data) {
  DovraACL access;
  for (const auto& [who, may] : data.Entries()) access.entries[who] = {may["read"].IsTrue(), may["write"].IsTrue()};
  return access;
}

// Throws if the record has no id after the reply, since it was then not saved.
void MergeSaved(DovraObject& record, const DovraValue& reply) {
  if (record.ObjectId.empty() && reply["objectId"].Text().empty())
    throw std::runtime_error("the cloud named no id for the new " + record.ClassName);
  record.Merge(reply.Entries());
}

const char* MimeTypeOf(const std::string& name) {
  constexpr std::pair<std::string_view, const char*> types[] = {
      {".png", "image/png"},  {".jpg", "image/jpeg"},        {".jpeg", "image/jpeg"},    {".gif", "image/gif"},
      {".txt", "text/plain"}, {".json", "application/json"}, {".zip", "application/zip"}};
  const std::string ending = ToLower(std::filesystem::path(name).extension().string());
  for (const auto& [known, type] : types)
    if (ending == known) return type;
  return "application/octet-stream";
}

}  // namespace

DovraValue DovraObject::Operation::ApplyTo(const DovraValue& before) const {
  if (kind == Set || kind == Delete) return operand;
  if (kind == Increment) return Sum(before, operand);
  if (kind == AddRelation || kind == RemoveRelation) {
    const auto first = operand.Elements().empty() ? nullptr : operand.Elements().front().Object();
    return first ? DovraRelation{first->ClassName} : before;
  }
  DovraList list = before.Elements();
  if (kind == Remove)
    std::erase_if(list, [&](const DovraValue& element) { return Holds(operand.Elements(), element); });
  else
    for (const DovraValue& element : operand.Elements())
      if (kind == Add || !Holds(list, element)) list.push_back(element);
  return list;
}

DovraObject::Operation DovraObject::Operation::After(const Operation& earlier) const {
  if (kind == Set || kind == Delete) return *this;
  if (kind == earlier.kind) {
    const Operation gathering{kind == Increment || kind == Add ? kind : AddUnique, operand};
    return {kind, gathering.ApplyTo(earlier.operand)};
  }
  const bool isOfRelation = kind == AddRelation || kind == RemoveRelation;
  if (!isOfRelation && (earlier.kind == Set || earlier.kind == Delete)) return {Set, ApplyTo(earlier.operand)};
  throw std::invalid_argument("Operation is invalid after previous operation.");
}

DovraValue DovraObject::Operation::Encode() const {
  constexpr const char* names[] = {"",          "Delete", "Increment",   "Add",
                                   "AddUnique", "Remove", "AddRelation", "RemoveRelation"};
  if (kind == Set) return operand;
  DovraMap encoded = {{"__op", names[kind]}};
  if (kind != Delete) encoded.Set(kind == Increment ? "amount" : "objects", operand);
  return encoded;
}

void DovraObject::Register(const std::string& className, std::shared_ptr<DovraObject> (*make)()) {
  Corvane::KeptState<Classes>().makers[className] = make;
}

std::shared_ptr<DovraObject> DovraObject::Create(const std::string& className) {
  const auto& makers = Corvane::KeptState<Classes>().makers;
  const auto found = makers.find(className);
  return found == makers.end() ? std::make_shared<DovraObject>(className) : found->second();
}

std::shared_ptr<DovraObject> DovraObject::CreateWithoutData(const std::string& className, const std::string& objectId) {
  const auto object = Create(className);
  object->ObjectId = Require(objectId, "objectId");
  return object;
}

DovraValue DovraObject::Get(std::string_view key) const {
  const auto found = fields.find(key);
  if (found == fields.end()) return {};
  if (const auto* relation = found->second.As<DovraRelation>())
    return DovraRelation{relation->targetClass, ClassName, ObjectId, found->first};
  return found->second;
}

void DovraObject::Keep(const std::string& key, DovraValue value) {
  fields[key] = std::move(value);
  operations.erase(key);
}

void DovraObject::Change(const std::string& key, Operation operation) {
  if (Require(key, "key").starts_with('_')) throw std::invalid_argument("key should not start with '_'");
  if (IsReserved(key)) throw std::invalid_argument(key + " is reserved by Cirrant");
  const auto earlier = operations.find(key);
  operations.insert_or_assign(key, earlier == operations.end() ? operation : operation.After(earlier->second));
  if (operation.kind == Operation::Delete)
    fields.erase(key);
  else
    fields[key] = operation.ApplyTo(Get(key));
}

void DovraObject::Merge(const DovraMap& data) {
  for (const auto& [key, value] : data) {
    if (key == "className" || key == "objectId") {
      if (!value.Text().empty()) (key == "objectId" ? ObjectId : ClassName) = value.Text();
    } else if (key == "createdAt" || key == "updatedAt") {
      if (const auto date = value.Date()) (key == "createdAt" ? CreatedAt : UpdatedAt) = date;
    } else if (key != "__type") {
      fields[key] = key == "ACL" ? DecodeAccess(value) : value.Decoded();
    }
  }
  operations.clear();
}

std::string DovraObject::ToString() const {
  DovraMap all = {{"__type", "Pointer"}, {"className", ClassName}, {"objectId", ObjectId}};
  if (CreatedAt) all.Set("createdAt", CreatedAt->ToIso());
  if (UpdatedAt) all.Set("updatedAt", UpdatedAt->ToIso());
  all.insert(all.end(), fields.begin(), fields.end());
  return DovraValue(std::move(all)).ToJson();
}

std::string DovraObject::GetPath() const {
  return "classes/" + PercentEncode(ClassName) + (ObjectId.empty() ? "" : "/" + PercentEncode(ObjectId));
}

DovraMap DovraObject::EncodeOperations() const {
  DovraMap body;
  for (const auto& [key, operation] : operations) body.emplace_back(key, operation.Encode());
  return body;
}

// Sorts the unsaved records to which this one refers into batches: each comes after all those to which it refers
// itself. Returns the number of batches that must be saved before this record.
size_t DovraObject::GatherUnsaved(std::vector<Batch>& batches, std::map<const DovraObject*, size_t>& heights) const {
  constexpr size_t Gathering = SIZE_MAX;
  heights[this] = Gathering;
  size_t height = 0;
  for (const auto& [key, operation] : operations)
    ForEachRecord(operation.operand, [&](const std::shared_ptr<DovraObject>& record) {
      if (!record->IsDirty()) return;
      if (!heights.contains(record.get())) {
        const size_t batch = record->GatherUnsaved(batches, heights);
        batches.resize(std::max(batches.size(), batch + 1));
        batches[batch].push_back(record);
      }
      if (heights[record.get()] == Gathering) throw std::invalid_argument("Found a circle dependency when save.");
      height = std::max(height, heights[record.get()] + 1);
    });
  return heights[this] = height;
}

Task<> DovraObject::SaveBatch(Batch batch) {
  Batch records;
  DovraList requests;
  for (const auto& one : batch) {
    if (dynamic_cast<DovraFile*>(one.get())) {
      co_await one->Save();
      continue;
    }
    records.push_back(one);
    requests.push_back(DovraMap{{"path", "/1.1/" + one->GetPath()},
                                {"method", one->ObjectId.empty() ? "POST" : "PUT"},
                                {"body", one->EncodeOperations()}});
  }
  if (records.empty()) co_return;
  const DovraValue reply = co_await DovraHttpClient::Post({"batch", DovraMap{{"requests", std::move(requests)}}});
  const DovraList& results = reply.Elements();
  if (results.size() != records.size()) throw std::runtime_error("the cloud did not answer each request of a batch");
  // All successes first, since the next try must not create a record again that the server has already created.
  for (size_t i = 0; i < results.size(); ++i)
    if (results[i]["error"].IsNone()) MergeSaved(*records[i], results[i]["success"]);
  for (const DovraValue& result : results)
    if (const DovraValue& error = result["error"]; !error.IsNone())
      throw DovraException(error["code"].Int(), error["error"].Text());
}

Task<> DovraObject::Save(bool fetchWhenSave, DovraValue where) {
  const auto self = shared_from_this();
  std::vector<Batch> batches;
  std::map<const DovraObject*, size_t> heights;
  GatherUnsaved(batches, heights);
  for (Batch& batch : batches) co_await SaveBatch(std::move(batch));

  DovraHttpClient::Call call{GetPath(), EncodeOperations()};
  if (fetchWhenSave) call.query.Set("fetchWhenSave", true);
  if (!where.IsNone()) call.query.Set("where", where);
  const auto send = ObjectId.empty() ? DovraHttpClient::Post : DovraHttpClient::Put;
  MergeSaved(*this, co_await send(std::move(call)));
}

Task<> DovraObject::Delete() {
  Require(ObjectId, "objectId");  // without it the path would name the whole class
  co_await DovraHttpClient::Delete({GetPath()});
}

Task<> DovraObject::Fetch(std::vector<std::string> keys, std::vector<std::string> includes) {
  const auto self = shared_from_this();
  Require(ObjectId, "objectId");
  DovraHttpClient::Call call{GetPath()};
  if (!keys.empty()) call.query.Set("keys", Join(keys));
  if (!includes.empty()) call.query.Set("include", Join(includes));
  const DovraValue reply = co_await DovraHttpClient::Get(std::move(call));
  Merge(reply.Entries());
}

DovraFile::DovraFile(const std::string& name, std::string content) : DovraFile() {
  bytes = std::move(content);
  Set("name", name);
  Set("mime_type", MimeTypeOf(name));
  Set("metaData", DovraMap{{"size", static_cast<int64_t>(bytes.size())}});
}

std::shared_ptr<DovraFile> DovraFile::FromPath(const std::string& name, const std::string& path) {
  return std::make_shared<DovraFile>(name, ReadFile(path));
}

std::optional<int64_t> DovraFile::GetSize() const {
  const DovraValue data = Get("metaData"), &size = data["size"];
  if (!size.As<int32_t>() && !size.As<int64_t>()) return {};
  return size.Long();
}

Task<> DovraFile::Upload(DovraValue ticket) const {
  const std::string& provider = ticket["provider"].Text();
  HttpRequest request{.url = ticket["upload_url"].Text()};
  if (provider == "s3") {
    request.method = "PUT";
    request.headers = {{"Content-Type", GetMimeType()}};
    request.body = bytes;
  } else if (provider == "formstore") {
    request.method = "POST";
    for (const char* field : {"bucket", "key", "token"}) request.parts.push_back({field, ticket[field].Text()});
    request.parts.push_back({"file", bytes, GetText("name"), GetMimeType()});
  } else {
    throw std::runtime_error(provider + " is not support.");
  }
  const HttpResponse response = co_await Http::Fetch(std::move(request));
  if (!response.Succeeded()) throw std::runtime_error("the upload failed: " + response.Failure());
  // A public network may answer in place of the storage provider. The save in the cloud must not be deleted then.
  if (ToLower(response.body).find("<html") != std::string::npos)
    throw std::runtime_error("the upload failed: a web page answered it");
}

Task<> DovraFile::Save(bool fetchWhenSave, DovraValue where) {
  if (!GetUrl().empty()) co_return co_await DovraObject::Save(fetchWhenSave, std::move(where));
  const auto self = shared_from_this();
  DovraMap wish = {
      {"name", Get("name")}, {"__type", "File"}, {"mime_type", Get("mime_type")}, {"metaData", Get("metaData")}};
  if (!Get("ACL").IsNone()) wish.Set("ACL", Get("ACL"));
  if (!PathPrefix.empty()) wish.Set("prefix", PathPrefix);
  const int session = DovraUser::GetSession();
  const DovraValue ticket = co_await DovraHttpClient::Post({"fileTokens", std::move(wish)});

  const auto report = [&](bool result) {
    return DovraHttpClient::Post({"fileCallback", DovraMap{{"result", result}, {"token", ticket["token"]}}});
  };
  std::exception_ptr failure;
  try {
    co_await Upload(ticket);
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  DovraUser::CheckSession(session);
  try {
    co_await report(!failure);
  } catch (const std::exception&) {
    if (!failure) throw;
  }
  if (failure) std::rethrow_exception(failure);
  // Only now: a file with an address counts as uploaded.
  MergeSaved(*this,
             DovraMap{{"objectId", ticket["objectId"]}, {"createdAt", ticket["createdAt"]}, {"url", ticket["url"]}});
  bytes = std::string();
}

}  // namespace Mordane
