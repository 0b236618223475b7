-- What fighters carry. Parts of one type replace each other.
return {
  [1] = { type = 2, mountPoint = "CP_LeftHand", path = "assets/res/models/shield.prefab" },
}
