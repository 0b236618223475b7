/*
 * Holds the wording of the first-start dialogs, one constant set for each language, and picks a
 * set by language. Of returns a reference to a static object, so callers may keep it in callbacks
 * that run later, but it does not follow a change of language: whoever wants the new one calls Of
 * again. The dialog code reads the fields by name and, for the permission texts, through pointers
 * to members, so a renamed field has to change there as well as in each set. A field left out of a
 * set would compile and be a null pointer.
 */
#include "mordane/services/PrivacyTexts.h"

namespace Mordane {

// Each text stays on one line, for the translators.
// clang-format off
static constexpr PrivacyTexts ChineseSimplified = {
    .privacyTitle = "用户协议与隐私政策提示",
    .privacy = "欢迎来到游戏！以下协议说明了我们如何收集、使用、存储和共享您的个人信息，以及您享有的权利。请通过链接仔细阅读。",
    .agree = "同意并继续",
    .disagree = "不同意",
    .links = "同意、注册或开始游戏即表示您已阅读并同意<a href={0}>用户协议</a>、<a href={1}>隐私政策</a>、<a href={2}>儿童个人信息保护规则及监护人须知</a>和<a href={3}>第三方信息共享清单</a>。",
    .refusalTitle = "系统提示",
    .refusal = "不同意协议将无法进行游戏。您可以退出，或返回重新阅读协议。",
    .goBack = "返回查看协议",
    .exit = "不同意并退出",
    .permissionTitle = "权限申请",
    .internetWhy = "游戏需要访问网络，用于登录、更新和云存档。",
    .storageWhy = "游戏需要存储权限，用于将截图保存到相册。",
    .allow = "允许",
    .deniedTitle = "未获得权限",
    .internetDenied = "没有网络权限将无法登录、更新或使用云存档。要重新考虑吗？",
    .storageWithout = "没有存储权限将无法保存截图。要重新考虑吗？",
    .goOn = "继续游戏",
    .askAgain = "重新授权",
    .openSettings = "前往设置",
};

// This set also serves each language without a case in Of, so it must stay complete. Its `links`
// text uses only {0} and {1}, though the caller passes four addresses: the formatter ignores
// arguments that no placeholder names. The opposite does not work, as a placeholder {4} would have
// no argument and throw when the dialog is shown. A literal brace in this text has to be doubled.
static constexpr PrivacyTexts English = {
    .privacyTitle = "User Agreement and Privacy Policy",
    .privacy = "Welcome! The agreements below explain how your personal information is collected, used, stored and shared, and what rights you have. Please read them through the links.",
    .agree = "Agree and continue",
    .disagree = "Disagree",
    .links = "By agreeing, registering or playing you confirm that you have read and agree to the <a href={0}>User Agreement</a> and the <a href={1}>Privacy Policy</a>.",
    .refusalTitle = "System notice",
    .refusal = "The game cannot be played without agreeing. You may exit, or go back and read the agreement again.",
    .goBack = "View the agreement",
    .exit = "Disagree and exit",
    .permissionTitle = "Permission request",
    .internetWhy = "The game needs the network for login, updates and cloud saves.",
    .storageWhy = "The game needs the storage to save screenshots to your album.",
    .allow = "Allow",
    .deniedTitle = "Permission not granted",
    .internetDenied = "Without the network there is no login, no update and no cloud save. Would you like to reconsider?",
    .storageWithout = "Without the storage no screenshot can be saved. Would you like to reconsider?",
    .goOn = "Continue the game",
    .askAgain = "Ask again",
    .openSettings = "Open settings",
};

// This is a wording of its own and not the simplified set in other characters: 用户协议 is 使用者協議 here,
// and 隐私政策 is 隱私權政策. Converting the characters of the simplified set would therefore not give
// these texts. The `links` text names two pages, where the simplified one names four, so a change
// to the simplified list of pages does not carry over by itself.
static constexpr PrivacyTexts ChineseTraditional = {
    .privacyTitle = "使用者協議與隱私權政策提示",
    .privacy = "歡迎來到遊戲！以下協議說明我們如何蒐集、使用、儲存及分享您的個人資料，以及您享有的權利。請透過連結詳細閱讀。",
    .agree = "同意並繼續",
    .disagree = "不同意",
    .links = "同意、註冊或開始遊戲即表示您已閱讀並同意<a href={0}>使用者協議</a>與<a href={1}>隱私權政策</a>。",
    .refusalTitle = "系統提示",
    .refusal = "不同意協議將無法進行遊戲。您可以離開，或返回重新閱讀協議。",
    .goBack = "返回查看協議",
    .exit = "不同意並離開",
    .permissionTitle = "權限申請",
    .internetWhy = "遊戲需要使用網路，以便登入、更新及雲端存檔。",
    .storageWhy = "遊戲需要儲存權限，以便將截圖存入相簿。",
    .allow = "允許",
    .deniedTitle = "未取得權限",
    .internetDenied = "沒有網路權限將無法登入、更新或使用雲端存檔。要重新考慮嗎？",
    .storageWithout = "沒有儲存權限將無法儲存截圖。要重新考慮嗎？",
    .goOn = "繼續遊戲",
    .askAgain = "重新授權",
    .openSettings = "前往設定",
};

// The two texts shown after a denial end in ไหม, which makes them questions without a question
// mark. They have to stay questions, because the second button, `askAgain` or `openSettings`, is
// the way to reconsider, while `goOn` leaves the permission as it is. The spaces around the links
// belong to the text, as nothing is added between the pieces when the addresses are filled in.
static constexpr PrivacyTexts Thai = {
    .privacyTitle = "ข้อตกลงผู้ใช้และนโยบายความเป็นส่วนตัว",
    .privacy = "ยินดีต้อนรับ! ข้อตกลงด้านล่างอธิบายวิธีรวบรวม ใช้ จัดเก็บ และแบ่งปันข้อมูลส่วนบุคคล รวมถึงสิทธิของคุณ โปรดอ่านผ่านลิงก์",
    .agree = "ยอมรับและดำเนินการต่อ",
    .disagree = "ไม่ยอมรับ",
    .links = "การยอมรับ ลงทะเบียน หรือเล่นเกม ถือว่าคุณได้อ่านและยอมรับ <a href={0}>ข้อตกลงผู้ใช้</a> และ <a href={1}>นโยบายความเป็นส่วนตัว</a>",
    .refusalTitle = "ประกาศจากระบบ",
    .refusal = "หากไม่ยอมรับจะเล่นเกมไม่ได้ คุณสามารถออกจากเกม หรือกลับไปอ่านข้อตกลงอีกครั้ง",
    .goBack = "ดูข้อตกลง",
    .exit = "ไม่ยอมรับและออก",
    .permissionTitle = "ขอสิทธิ์",
    .internetWhy = "เกมต้องใช้เครือข่ายเพื่อเข้าสู่ระบบ อัปเดต และบันทึกบนคลาวด์",
    .storageWhy = "เกมต้องใช้พื้นที่จัดเก็บเพื่อบันทึกภาพหน้าจอลงในอัลบั้ม",
    .allow = "อนุญาต",
    .deniedTitle = "ไม่ได้รับสิทธิ์",
    .internetDenied = "หากไม่มีเครือข่าย จะเข้าสู่ระบบ อัปเดต หรือบันทึกบนคลาวด์ไม่ได้ ต้องการพิจารณาใหม่ไหม",
    .storageWithout = "หากไม่มีพื้นที่จัดเก็บ จะบันทึกภาพหน้าจอไม่ได้ ต้องการพิจารณาใหม่ไหม",
    .goOn = "เล่นต่อ",
    .askAgain = "ถามอีกครั้ง",
    .openSettings = "เปิดการตั้งค่า",
};

// `refusal` describes the two buttons below it: "keluar" stands for `exit`, which quits the game,
// and "kembali dan membaca" for `goBack`, which shows the agreement again. If one of the labels
// changes its meaning, this sentence has to change with it. The same holds for the other
// languages.
static constexpr PrivacyTexts Indonesian = {
    .privacyTitle = "Perjanjian Pengguna dan Kebijakan Privasi",
    .privacy = "Selamat datang! Perjanjian di bawah menjelaskan cara informasi pribadi Anda dikumpulkan, digunakan, disimpan, dan dibagikan, serta hak Anda. Silakan baca melalui tautan.",
    .agree = "Setuju dan lanjutkan",
    .disagree = "Tidak setuju",
    .links = "Dengan menyetujui, mendaftar, atau bermain, Anda telah membaca dan menyetujui <a href={0}>Perjanjian Pengguna</a> dan <a href={1}>Kebijakan Privasi</a>.",
    .refusalTitle = "Pemberitahuan sistem",
    .refusal = "Game tidak dapat dimainkan tanpa persetujuan. Anda dapat keluar, atau kembali dan membaca perjanjian lagi.",
    .goBack = "Lihat perjanjian",
    .exit = "Tolak dan keluar",
    .permissionTitle = "Permintaan izin",
    .internetWhy = "Game memerlukan jaringan untuk masuk, pembaruan, dan simpanan cloud.",
    .storageWhy = "Game memerlukan penyimpanan untuk menyimpan tangkapan layar ke album.",
    .allow = "Izinkan",
    .deniedTitle = "Izin tidak diberikan",
    .internetDenied = "Tanpa jaringan, Anda tidak dapat masuk, memperbarui, atau menyimpan ke cloud. Pertimbangkan lagi?",
    .storageWithout = "Tanpa penyimpanan, tangkapan layar tidak dapat disimpan. Pertimbangkan lagi?",
    .goOn = "Lanjut bermain",
    .askAgain = "Tanya lagi",
    .openSettings = "Buka pengaturan",
};

// `internetWhy` and `storageWhy` appear before the system is asked, `internetDenied` and
// `storageWithout` after it has refused. Both texts of a pair should name the same uses: for the
// network these are login, updates and cloud saves, for the storage it is screenshots. A new use
// of a permission belongs in both, and in each language.
static constexpr PrivacyTexts Vietnamese = {
    .privacyTitle = "Thỏa thuận người dùng và Chính sách quyền riêng tư",
    .privacy = "Chào mừng bạn! Các thỏa thuận dưới đây giải thích cách thông tin cá nhân được thu thập, sử dụng, lưu trữ, chia sẻ và các quyền của bạn. Vui lòng đọc qua các liên kết.",
    .agree = "Đồng ý và tiếp tục",
    .disagree = "Không đồng ý",
    .links = "Khi đồng ý, đăng ký hoặc chơi, bạn xác nhận đã đọc và đồng ý với <a href={0}>Thỏa thuận người dùng</a> và <a href={1}>Chính sách quyền riêng tư</a>.",
    .refusalTitle = "Thông báo hệ thống",
    .refusal = "Không thể chơi nếu không đồng ý. Bạn có thể thoát hoặc quay lại đọc thỏa thuận.",
    .goBack = "Xem thỏa thuận",
    .exit = "Từ chối và thoát",
    .permissionTitle = "Yêu cầu quyền",
    .internetWhy = "Trò chơi cần mạng để đăng nhập, cập nhật và lưu lên đám mây.",
    .storageWhy = "Trò chơi cần bộ nhớ để lưu ảnh chụp màn hình vào album.",
    .allow = "Cho phép",
    .deniedTitle = "Chưa được cấp quyền",
    .internetDenied = "Không có mạng thì không thể đăng nhập, cập nhật hay lưu lên đám mây. Bạn muốn cân nhắc lại không?",
    .storageWithout = "Không có bộ nhớ thì không thể lưu ảnh chụp màn hình. Bạn muốn cân nhắc lại không?",
    .goOn = "Tiếp tục chơi",
    .askAgain = "Hỏi lại",
    .openSettings = "Mở cài đặt",
};

// The verb comes at the end here, so both links stand in the middle of the sentence. That is no
// problem, since the placeholders are numbered: {0} is the user agreement and {1} the privacy
// policy wherever they stand, and a translation may even swap them. The number must keep to the
// page that the link text names, or the link opens the wrong document.
static constexpr PrivacyTexts Japanese = {
    .privacyTitle = "利用規約とプライバシーポリシー",
    .privacy = "ようこそ！以下の規約では、個人情報の収集・利用・保存・共有の方法とお客様の権利について説明しています。リンクからお読みください。",
    .agree = "同意して続ける",
    .disagree = "同意しない",
    .links = "同意、登録またはプレイをもって、<a href={0}>利用規約</a>と<a href={1}>プライバシーポリシー</a>を読み、同意したものとみなします。",
    .refusalTitle = "システムからのお知らせ",
    .refusal = "同意しない場合はプレイできません。終了するか、戻って規約をもう一度お読みください。",
    .goBack = "規約を確認する",
    .exit = "同意せず終了",
    .permissionTitle = "権限のリクエスト",
    .internetWhy = "ログイン、更新、クラウドセーブのためにネットワークを使用します。",
    .storageWhy = "スクリーンショットをアルバムに保存するためにストレージを使用します。",
    .allow = "許可",
    .deniedTitle = "権限がありません",
    .internetDenied = "ネットワークがないとログイン、更新、クラウドセーブができません。もう一度検討しますか？",
    .storageWithout = "ストレージがないとスクリーンショットを保存できません。もう一度検討しますか？",
    .goOn = "ゲームを続ける",
    .askAgain = "もう一度確認",
    .openSettings = "設定を開く",
};

// After a denial the dialog shows `deniedTitle`, then the text for the permission, then `goOn`
// beside either `askAgain` or `openSettings`. For a storage permission that may be asked for
// again, the player reads "Permiso no concedido" with the buttons "Seguir jugando" and "Preguntar
// de nuevo". So `goOn` has to make sense next to both of the others.
static constexpr PrivacyTexts Spanish = {
    .privacyTitle = "Acuerdo de usuario y Política de privacidad",
    .privacy = "¡Te damos la bienvenida! Los acuerdos siguientes explican cómo se recopilan, usan, almacenan y comparten tus datos personales y qué derechos tienes. Léelos en los enlaces.",
    .agree = "Aceptar y continuar",
    .disagree = "Rechazar",
    .links = "Al aceptar, registrarte o jugar confirmas que has leído y aceptas el <a href={0}>Acuerdo de usuario</a> y la <a href={1}>Política de privacidad</a>.",
    .refusalTitle = "Aviso del sistema",
    .refusal = "No se puede jugar sin aceptar. Puedes salir, o volver y leer de nuevo el acuerdo.",
    .goBack = "Ver el acuerdo",
    .exit = "Rechazar y salir",
    .permissionTitle = "Solicitud de permiso",
    .internetWhy = "El juego necesita la red para iniciar sesión, actualizarse y guardar en la nube.",
    .storageWhy = "El juego necesita el almacenamiento para guardar capturas en tu álbum.",
    .allow = "Permitir",
    .deniedTitle = "Permiso no concedido",
    .internetDenied = "Sin la red no podrás iniciar sesión, actualizar ni guardar en la nube. ¿Quieres reconsiderarlo?",
    .storageWithout = "Sin el almacenamiento no podrás guardar capturas. ¿Quieres reconsiderarlo?",
    .goOn = "Seguir jugando",
    .askAgain = "Preguntar de nuevo",
    .openSettings = "Abrir ajustes",
};

// The agreement is called "contrato" throughout: in the title, in the introduction, in the link
// and on the button that leads back to it. Keep one word for it, so that the player recognises on
// the button what the link has opened. The articles before the links, "o" and "a", agree with the
// link texts and change with them.
static constexpr PrivacyTexts Portuguese = {
    .privacyTitle = "Contrato do Usuário e Política de Privacidade",
    .privacy = "Boas-vindas! Os contratos abaixo explicam como seus dados pessoais são coletados, usados, armazenados e compartilhados, e quais são seus direitos. Leia-os pelos links.",
    .agree = "Aceitar e continuar",
    .disagree = "Recusar",
    .links = "Ao aceitar, cadastrar-se ou jogar, você confirma que leu e aceita o <a href={0}>Contrato do Usuário</a> e a <a href={1}>Política de Privacidade</a>.",
    .refusalTitle = "Aviso do sistema",
    .refusal = "Não é possível jogar sem aceitar. Você pode sair, ou voltar e ler o contrato novamente.",
    .goBack = "Ver o contrato",
    .exit = "Recusar e sair",
    .permissionTitle = "Pedido de permissão",
    .internetWhy = "O jogo precisa da rede para login, atualizações e salvamento na nuvem.",
    .storageWhy = "O jogo precisa do armazenamento para salvar capturas de tela no seu álbum.",
    .allow = "Permitir",
    .deniedTitle = "Permissão não concedida",
    .internetDenied = "Sem a rede não há login, atualizações nem salvamento na nuvem. Quer reconsiderar?",
    .storageWithout = "Sem o armazenamento não é possível salvar capturas de tela. Quer reconsiderar?",
    .goOn = "Continuar o jogo",
    .askAgain = "Perguntar de novo",
    .openSettings = "Abrir configurações",
};

// The particle 을 stands directly after the second link and fits 처리방침, which ends in a consonant. A
// link text that ends in a vowel would need 를, so the end of the link and the particle have to be
// edited together. No space may come between them, which is why the closing tag is followed at
// once by text.
static constexpr PrivacyTexts Korean = {
    .privacyTitle = "이용약관 및 개인정보 처리방침",
    .privacy = "환영합니다! 아래 약관은 개인정보의 수집, 이용, 보관, 공유 방법과 이용자의 권리를 설명합니다. 링크를 통해 읽어 주세요.",
    .agree = "동의하고 계속",
    .disagree = "동의하지 않음",
    .links = "동의, 가입 또는 플레이하면 <a href={0}>이용약관</a> 및 <a href={1}>개인정보 처리방침</a>을 읽고 동의한 것으로 간주됩니다.",
    .refusalTitle = "시스템 알림",
    .refusal = "동의하지 않으면 플레이할 수 없습니다. 종료하거나 돌아가서 약관을 다시 읽을 수 있습니다.",
    .goBack = "약관 보기",
    .exit = "거부하고 종료",
    .permissionTitle = "권한 요청",
    .internetWhy = "로그인, 업데이트, 클라우드 저장을 위해 네트워크가 필요합니다.",
    .storageWhy = "스크린샷을 앨범에 저장하기 위해 저장소가 필요합니다.",
    .allow = "허용",
    .deniedTitle = "권한이 없습니다",
    .internetDenied = "네트워크가 없으면 로그인, 업데이트, 클라우드 저장을 할 수 없습니다. 다시 검토하시겠습니까?",
    .storageWithout = "저장소가 없으면 스크린샷을 저장할 수 없습니다. 다시 검토하시겠습니까?",
    .goOn = "게임 계속",
    .askAgain = "다시 묻기",
    .openSettings = "설정 열기",
};
// clang-format on

const PrivacyTexts& PrivacyTexts::Of(LanguageType language) {
  // A new language needs a set above and a case here. Because of the default, a compiler does not
  // usually warn about a missing case; the dialogs would simply appear in English.
  switch (language) {
    case LanguageType::ChineseSimplified: return ChineseSimplified;
    // Traditional Chinese has a case of its own, as it would otherwise fall back to English and
    // not to the simplified set.
    case LanguageType::ChineseTraditional: return ChineseTraditional;
    case LanguageType::Thai: return Thai;
    case LanguageType::Indonesian: return Indonesian;
    case LanguageType::Vietnamese: return Vietnamese;
    case LanguageType::Japanese: return Japanese;
    case LanguageType::Spanish: return Spanish;
    case LanguageType::Portuguese: return Portuguese;
    case LanguageType::Korean: return Korean;
    // English itself arrives here too, as does a value outside the enumeration, so the function
    // returns a usable set for any input.
    default: return English;
  }
}

}  // namespace Mordane
