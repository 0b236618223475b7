#pragma once
#include "mordane/sdk/cloud/DovraCore.h"

namespace Mordane {

// A record of the cloud back end: the fields that the server sent, and the changes that wait for the next Save. Always
// hold it in a shared pointer.
class DovraObject : public std::enable_shared_from_this<DovraObject> {
 public:
  explicit DovraObject(std::string className) : ClassName(std::move(className)) {}
  virtual ~DovraObject() = default;

  // From now on, records of this class are created as T.
  template <class T>
  static void RegisterSubclass(const std::string& className) {
    Register(className, [] { return std::shared_ptr<DovraObject>(std::make_shared<T>()); });
  }
  static std::shared_ptr<DovraObject> Create(const std::string& className);
  // Returns a reference to a stored record, without asking the server.
  static std::shared_ptr<DovraObject> CreateWithoutData(const std::string& className, const std::string& objectId);
  // Creates a record with the data of a reply. Throws if records of this class are not T.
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

  // These throw if the key is empty, starts with "_" or is "objectId", "className", "createdAt" or "updatedAt". Two
  // changes of one field are combined; if that is impossible, the second one throws.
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

  // First saves the unsaved files and records to which its changes refer, then itself. With `where`, the server changes
  // the stored record only if it meets that condition.
  virtual Task<> Save(bool fetchWhenSave = false, DovraValue where = {});
  Task<> Delete();
  Task<> Fetch(std::vector<std::string> keys = {}, std::vector<std::string> includes = {});
  // Takes over the data of a reply. Other fields keep their values, and no change waits any more.
  void Merge(const DovraMap& data);
  // Returns everything as JSON. Not for a log: a user's JSON contains the session token.
  std::string ToString() const;

  std::string ClassName, ObjectId;
  std::optional<DovraDate> CreatedAt, UpdatedAt;

 protected:
  // Sets a field without a change for the next Save, since the server has the value already or must not get it.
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
  // The extension of the name decides the content type.
  DovraFile(const std::string& name, std::string content);
  // Reads the file at once; later changes to it are not uploaded.
  static std::shared_ptr<DovraFile> FromPath(const std::string& name, const std::string& path);

  std::string GetUrl() const { return GetText("url"); }
  std::string GetMimeType() const { return GetText("mime_type"); }
  std::optional<int64_t> GetSize() const;  // in bytes, if the server has told it

  // After a failure, the file can be saved again.
  Task<> Save(bool fetchWhenSave = false, DovraValue where = {}) override;

  std::string PathPrefix;  // its folder at the storage provider

 private:
  Task<> Upload(DovraValue ticket) const;
  std::string bytes;
};

}  // namespace Mordane
