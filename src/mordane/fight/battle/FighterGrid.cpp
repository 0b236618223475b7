#include "mordane/fight/battle/FighterGrid.h"

#include "mordane/characters/Fighter.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/math/FightMathUtils.h"

namespace Mordane {

namespace {

constexpr float SquareSize = 4;
constexpr float SmallReach = 1.5f;  // largest reach of a fighter in a square
constexpr float Rounding = 0.1f;
// Squares along x and along z. In a fight that is wider, a search for the nearest also goes through those who stand
// where the squares repeat.
constexpr int Side = 128;
constexpr float Width = SquareSize * Side;
constexpr int Loose = Side * Side;  // list of the fighters in no square
constexpr float Farthest = 1e5f;    // farther out, floats are too coarse

bool IsOnGrid(const Vector3& point) { return std::abs(point.x) < Farthest && std::abs(point.z) < Farthest; }
int LineOf(float coordinate) { return static_cast<int>(std::floor(coordinate / SquareSize)); }
int SquareOf(int column, int row) { return (row & (Side - 1)) * Side + (column & (Side - 1)); }

}  // namespace

FighterGrid::FighterGrid() : firsts(Loose + 1, None) {
  for (int side = Side; side > 0; side /= 2) blocks.emplace_back(side * side);
}

void FighterGrid::Add(Fighter& fighter) {
  const int number = static_cast<int>(entries.size());
  entries.emplace_back().character = &fighter;
  links.emplace_back();
  seats.emplace_back();
  fighter.GetSceneObject().SetMoveWatcher(this, number);
  OnMoved(number);
}

void FighterGrid::SetSize(size_t number, float radius, const Vector3& box) {
  FightEntry& entry = entries[number];
  entry.radius = radius;
  entry.reach = std::max(radius, Length(Vector2{box.x, box.z}) / 2);
  entry.isBox = box != Vector3{};
  OnMoved(static_cast<int>(number));
}

void FighterGrid::SetAttr(size_t number, const AttrComponent* attr) {
  Count(static_cast<int>(number), -1);
  entries[number].attr = attr;
  entries[number].campType = attr ? attr->GetCampType() : FightCampType();
  Count(static_cast<int>(number), 1);
}

void FighterGrid::Remove(size_t number) {
  Place(static_cast<int>(number), None);
  std::exchange(entries[number].character, nullptr)->GetSceneObject().SetMoveWatcher(nullptr, 0);
}

void FighterGrid::CloseHoles() {
  for (const Seat& seat : seats)
    if (seat.square != None) firsts[seat.square] = None;
  for (std::vector<Block>& ofSize : blocks) std::ranges::fill(ofSize, Block());
  std::erase_if(entries, [](const FightEntry& entry) { return !entry.character; });
  links.assign(entries.size(), {});
  seats.assign(entries.size(), {});
  for (int number = 0; number < std::ssize(entries); ++number) {
    entries[number].character->GetSceneObject().SetMoveWatcher(this, number);
    OnMoved(number);
  }
}

void FighterGrid::OnMoved(int number) {
  FightEntry& entry = entries[number];
  const SceneObject& object = entry.character->GetSceneObject();
  entry.position = object.GetPosition();
  links[number] = {entry.position.x, entry.position.z, entry.reach, links[number].next};
  const bool isSmall = entry.reach <= SmallReach && entry.radius >= 0;
  Place(number, isSmall && !object.GetParent() && IsOnGrid(entry.position)
                    ? SquareOf(LineOf(entry.position.x), LineOf(entry.position.z))
                    : Loose);
}

void FighterGrid::Place(int number, int square) {
  Seat& seat = seats[number];
  int& next = links[number].next;
  if (seat.square == square) return;
  Count(number, -1);
  if (seat.square != None) {
    (seat.previous != None ? links[seat.previous].next : firsts[seat.square]) = next;
    if (next != None) seats[next].previous = seat.previous;
  }
  seat = {.square = square};
  if (square == None) return;
  next = std::exchange(firsts[square], number);
  if (next != None) seats[next].previous = number;
  Count(number, 1);
}

void FighterGrid::Count(int number, int change) {
  const int square = seats[number].square;
  if (square == None || square == Loose) return;
  const FightCampType camp = entries[number].campType;
  for (int size = 0; size < std::ssize(blocks); ++size) {
    Block& block = blocks[size][(square / Side >> size) * (Side >> size) + (square % Side >> size)];
    block.all += change;
    if (camp == FightCampType::Green) block.green += change;
    if (camp == FightCampType::Red) block.red += change;
  }
}

void FighterGrid::FollowParents() {
  for (int number = firsts[Loose]; number != None; number = links[number].next) {
    const Vector3 position = entries[number].position = entries[number].character->GetPosition();
    links[number].x = position.x;
    links[number].z = position.z;
  }
}

const std::vector<FightEntry>& FighterGrid::GetAll() {
  FollowParents();
  return entries;
}

bool FighterGrid::FindNear(const Vector3& center, float radius) {
  const float reach = std::abs(radius) + SmallReach + Rounding;
  if (!IsOnGrid(center) || !(reach < SquareSize * (Side / 2 - 1))) return false;
  const int left = LineOf(center.x - reach), right = LineOf(center.x + reach);
  const int near = LineOf(center.z - reach), far = LineOf(center.z + reach);
  if ((right - left + 1) * (far - near + 1) * 4 > std::ssize(entries)) return false;

  FollowParents();
  const auto first = std::ssize(found);
  for (int number = firsts[Loose]; number != None; number = links[number].next) found.push_back(number);
  for (int row = near; row <= far; ++row)
    for (int column = left; column <= right; ++column)
      for (int number = firsts[SquareOf(column, row)]; number != None; number = links[number].next) {
        const Link& link = links[number];
        const float x = link.x - center.x, z = link.z - center.z, within = std::abs(radius) + link.reach + Rounding;
        if (!(x * x + z * z <= within * within)) continue;
        Prefetch(entries[number]);
        found.push_back(number);
      }
  if (std::ssize(found) - first > 1) std::sort(found.begin() + first, found.end());
  return true;
}

// Searches outwards

struct FighterGrid::Search {
  const Vector3& center;
  float x, z;   // the center's place on the grid, from 0 to Width
  float limit;  // the squared distance at which it ends
  std::optional<FightCampType> except;
  UseWithin use;
  int64_t visited = 0;
};

void FighterGrid::ForEachOutwards(const Vector3& center, float squaredDistance, std::optional<FightCampType> except,
                                  UseWithin use) {
  FollowParents();
  const auto wrap = [](float coordinate) { return coordinate - Width * std::floor(coordinate / Width); };
  Search search{center, wrap(center.x), wrap(center.z), squaredDistance, except, use};
  VisitSquare(search, Loose);
  VisitBlock(search, static_cast<int>(blocks.size()) - 1, 0, 0);
  Reaction::CountWork(1 + search.visited / 4);
}

void FighterGrid::VisitSquare(Search& search, int square) {
  for (int number = firsts[square]; number != None; number = links[number].next) {
    const float x = links[number].x - search.center.x, z = links[number].z - search.center.z, squared = x * x + z * z;
    if (squared <= search.limit && entries[number].campType != search.except)
      search.limit = search.use(entries[number], squared);
    ++search.visited;
  }
}

// Returns the least distance along one axis between a place and a block that begins `offset` before it. The grid
// repeats, so the block also begins again behind the place.
static float GapTo(float offset, float width) {
  return offset < width ? 0 : std::max(0.0f, std::min(offset - width, Width - offset) - Rounding);
}

void FighterGrid::VisitBlock(Search& search, int size, int column, int row) {
  if (!blocks[size][row * (Side >> size) + column].HasOthersThan(search.except)) return;
  const float width = SquareSize * static_cast<float>(1 << size);
  float x = search.x - width * static_cast<float>(column), z = search.z - width * static_cast<float>(row);
  if (x < 0) x += Width;
  if (z < 0) z += Width;
  if (FightMathUtils::Sqr(GapTo(x, width)) + FightMathUtils::Sqr(GapTo(z, width)) > search.limit) return;
  if (size == 0) return VisitSquare(search, SquareOf(column, row));
  // Of its four blocks, the nearest one comes first and the farthest one last.
  const auto isSecondNearer = [&](float offset) { return offset >= width / 2 && offset < (Width + width) / 2; };
  const int nearX = isSecondNearer(x), nearZ = isSecondNearer(z);
  for (int i = 0; i < 4; ++i)
    VisitBlock(search, size - 1, 2 * column + (nearX ^ (i & 1)), 2 * row + (nearZ ^ (i >> 1)));
}

}  // namespace Mordane
