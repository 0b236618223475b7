-- The words of each MultilingualText, by its MultilingualTextId. Languages that are missing here show the English text.
local Texts = {
  [1] = { en = "Victory", zh = "胜利" },
  [2] = { en = "Defeat", zh = "失败" },
}

function Multilanguage_GetMultilingualText(id)
  local text = Texts[id]
  return text and (text[Mordane.MultilanguageManager.GetCurrentLanguageAbbreviation()] or text.en)
end

return Texts
