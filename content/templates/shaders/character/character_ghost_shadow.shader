{"name": "Character/GhostShadow"}
