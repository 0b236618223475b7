#pragma once
#include <cstdint>
#include <list>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

struct zip;

namespace Mordane::Engine {

struct ZipEntry {
  std::string name;   // with "/" between folders; the name of a folder ends in "/"
  int64_t time = 0;   // of the last change, in seconds since 1970
  uint64_t size = 0;  // uncompressed
  bool IsFolder() const { return name.ends_with('/'); }
};

// A damaged archive or a wrong password.
class ZipError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

struct ZipDiscard {
  void operator()(zip* archive) const;
};

// Reads an archive in memory. The bytes must outlive the reader.
class ZipReader {
 public:
  explicit ZipReader(std::string_view bytes, const std::string& password = "");
  const std::vector<ZipEntry>& GetEntries() const { return entries; }  // in the order of the archive
  std::string Read(size_t index) const;

 private:
  std::unique_ptr<zip, ZipDiscard> archive;
  std::vector<ZipEntry> entries;
};

// Collects entries. Finish writes the whole file, or nothing if it fails.
class ZipWriter {
 public:
  explicit ZipWriter(std::string file, std::string password = "");
  void Add(const std::string& name, std::string bytes);
  void AddFolder(const std::string& name);
  void ForgetTimes();  // of all entries so far, so that the same content gives the same bytes
  void Finish();

 private:
  std::string file, password;
  std::list<std::string> contents;  // the library reads them only in Finish
  std::unique_ptr<zip, ZipDiscard> archive;
};

}  // namespace Mordane::Engine
