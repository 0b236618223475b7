#pragma once
#include "sdk/cloud/DovraCore.h"

namespace Mordane {

// A record of the cloud back end: the fields that the server told, with the changes that wait for the next Save.
// Always held by a shared pointer.
class DovraObject : public std::enable_shared_from_this<DovraObject> {
 public:
  explicit DovraObject(std::string className) : ClassName(std::move(className)) {}
  virtual ~DovraObject() = default;

  // From now on records of this class are made as T.
  template <class T>
  static void RegisterSubclass(const std::string& className) {
    Register(className, [] { return std::shared_ptr<DovraObject>(std::make_shared<T>()); });
  }
  static std::shared_ptr<DovraObject> Create(const std::string& className);
  // A reference to a stored record; the server is not asked.
  static std::shared_ptr<DovraObject> CreateWithoutData(const std::string& className, const std::string& objectId);
  // A record with the data of a reply. Throws when its class is not made as T.
  template <class T = DovraObject>
  static std::shared_ptr<T> Decode(const std::string& className, const DovraMap& data) {
    const auto object = std::dynamic_pointer_cast<T>(Create(className));
    if (!object) throw std::logic_error("records of " + className + " are of another type");
    object->Merge(data);
    return object;
  }

  // None for a missing field.
  DovraValue Get(std::string_view key) const;
  std::string GetText(std::string_view key) const { return Get(key).Text(); }

  // The changes refuse an empty key, one that starts with "_" and those of the members below. Two changes of one field
  // become one, or throw when they can't.
  void Set(const std::string& key, DovraValue value) { Change(key, {Operation::Set, std::move(value)}); }
  void Unset(const std::string& key) { Change(key, {Operation::Delete, {}}); }
  void Increment(const std::string& key, DovraValue amount) { Change(key, {Operation::Increment, std::move(amount)}); }
  void Add(const std::string& key, DovraList values) { Change(key, {Operation::Add, std::move(values)}); }
  void AddUnique(const std::string& key, DovraList values) { Change(key, {Operation::AddUnique, std::move(values)}); }
  void Remove(const std::string& key, DovraList values) { Change(key, {Operation::Remove, std::move(values)}); }
  void AddRelation(const std::string& key, DovraList records) {
    Change(key, {Operation::AddRelation, std::move(records)});
  }
  void RemoveRelation(const std::string& key, DovraList records) {
    Change(key, {Operation::RemoveRelation, std::move(records)});
  }
  bool IsDirty() const { return ObjectId.empty() || !operations.empty(); }

  // Saves the unsaved files and records that its changes name, then itself; with `where`, only if the stored record
  // meets that condition.
  virtual Task<> Save(bool fetchWhenSave = false, DovraValue where = {});
  Task<> Delete();
  Task<> Fetch(std::vector<std::string> keys = {}, std::vector<std::string> includes = {});
  // Takes the data of a reply over. Its other fields stay as they read, and no change waits any more.
  void Merge(const DovraMap& data);
  // All of it as JSON, for a user also the session token: not for a log.
  std::string ToString() const;

  std::string ClassName, ObjectId;
  std::optional<DovraDate> CreatedAt, UpdatedAt;

 protected:
  // Sets a field that the server has, or never gets, without a change that waits.
  void Keep(const std::string& key, DovraValue value);

 private:
  struct Operation {
    enum Kind { Set, Delete, Increment, Add, AddUnique, Remove, AddRelation, RemoveRelation } kind;
    DovraValue operand;

    DovraValue ApplyTo(const DovraValue& before) const;
    Operation After(const Operation& earlier) const;
    DovraValue Encode() const;
  };
  using Batch = std::vector<std::shared_ptr<DovraObject>>;

  static void Register(const std::string& className, std::shared_ptr<DovraObject> (*make)());
  void Change(const std::string& key, Operation operation);
  std::string GetPath() const;
  DovraMap EncodeOperations() const;
  size_t GatherUnsaved(std::vector<Batch>& batches, std::map<const DovraObject*, size_t>& heights) const;
  static Task<> SaveBatch(Batch batch);

  std::map<std::string, DovraValue, std::less<>> fields;  // with the changes applied
  std::map<std::string, Operation> operations;
};

// A file of the back end. Saving a new one uploads its bytes.
class DovraFile : public DovraObject {
 public:
  DovraFile() : DovraObject("_File") {}
  // The type of the content follows the name.
  DovraFile(const std::string& name, std::string content);
  // Reads the file now: what is written to it later is not uploaded.
  static std::shared_ptr<DovraFile> FromPath(const std::string& name, const std::string& path);

  std::string GetUrl() const { return GetText("url"); }
  std::string GetMimeType() const { return GetText("mime_type"); }

  // After a failure it is as new, and can be saved again.
  Task<> Save(bool fetchWhenSave = false, DovraValue where = {}) override;

  std::string PathPrefix;  // its folder at the storage provider

 private:
  Task<> Upload(DovraValue ticket) const;
  std::string bytes;
};

}  // namespace Mordane
