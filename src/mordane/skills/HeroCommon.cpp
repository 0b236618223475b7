#include "mordane/skills/Link.h"
#include "mordane/skills/Movement.h"

// Skills that any hero may have.
namespace Mordane {

// The plain attack: a timeline whose hit frames fire groups of effects.
struct SkillResultConfHeroCommon : EffectGroupSkillConf<702> {};
DESCRIBE(SkillResultConfHeroCommon)
using SkillResultHeroCommon = SkillOf<SkillResultConfHeroCommon>;

// The plain attack, after a dash to the target.
struct SkillResultConfHeroRushAndAttack : EffectGroupSkillConf<703, DashColumns> {};
DESCRIBE(SkillResultConfHeroRushAndAttack)
using SkillResultHeroRushAndAttack = SkillOf<SkillResultConfHeroRushAndAttack>;

// A rush straight ahead, which hits those whom it runs through.
struct SkillResultConfHeroRush : SkillResultConfOf<706, PictureColumns, RushColumns, RushEffectColumns> {};
DESCRIBE(SkillResultConfHeroRush)
using SkillResultHeroRush = SkillOf<SkillResultConfHeroRush, HeroRush, RushSkill>;

// The plain attack as a hands-off cast.
struct SkillResultConfHeroCommonHandsOff : EffectGroupSkillConf<707> {};
DESCRIBE(SkillResultConfHeroCommonHandsOff)
using SkillResultHeroCommonHandsOff = SkillOf<SkillResultConfHeroCommonHandsOff, HandsOff>;

// Skills that heroes cast together.
struct SkillResultConfHeroLinkCommon : EffectGroupSkillConf<900> {};
DESCRIBE(SkillResultConfHeroLinkCommon)
struct SkillResultHeroLinkCommon final : SkillOf<SkillResultConfHeroLinkCommon, HandsOff> {
  using SkillOf::SkillOf;
  bool Admit(SkillData& cast, const SkillParams&) override { return PayForLink(cast); }
};

extern const Rows HeroCommonSkills = {
    SkillResults::RowOf<SkillResultHeroCommon>(),     SkillResults::RowOf<SkillResultHeroRushAndAttack>(),
    SkillResults::RowOf<SkillResultHeroRush>(),       SkillResults::RowOf<SkillResultHeroCommonHandsOff>(),
    SkillResults::RowOf<SkillResultHeroLinkCommon>(),
};

}  // namespace Mordane
