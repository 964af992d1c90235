// texts off
const OTHERS = `(?:an?|any\\w*|some\\w*|your|ur|his|her|him|their|them|other\\w*|no ?\\w+|family|friends)`
/** A few words between two others, none of which brings in another person or thing. */
const few = (most: number) =>
  `(?: (?!(?:${OTHERS}|the|on|about|of|and|or|for|with|to|how|where)\\b)[\\w'’-]+){0,${most}}`
/** What belongs to the reader and opens a wallet. */
const YOUR_KEY = `\\b(?:your|ur)${few(2)}
  (?: (?:seed|recovery|secret|backup|mnemonic) (?:phrase|words?|codes?)| (?:seed|mnemonic)| private keys?
  | \\d+.words?| (?:verification|login|security|sms|e-?mail|one-time|\\d-digit) code)\\b`
const GIVE =
  '\\b(?:send|giv|shar|tell|dm|forward|show|text|post|provid|submit|reply with)(?:e?s?|ing)'
const ENTER = `\\b(?:enter|type|paste|drop|import|verify|confirm)${few(3)} ${YOUR_KEY}`

const KEY = '(?:助[记記][词詞]|私[钥鑰]|恢[复復][码碼]|[验驗][证證][码碼])'
const YOURS = `[你您](?:收到)?的[^发發]{0,4}${KEY}`
const SAY = '(?:[发發](?!到)送?|[给給]|告[诉訴]|提供|交|[报報])'
const ME = '(?:我|客服|管理[员員]|官方|群主|[过過]?[来來])(?![了老妈媽爸家朋]|一[声聲])'
const FILL = `(?:填[写寫]?|[输輸]入)${YOURS}`

/** Where somebody else reads what is entered. */
const PLACE =
  '(?:https?:|www\\.|\\w\\.\\w|\\b(?:here|below|my)\\b|[这這]里|[这這]裡|此[处處]|下方|[链鏈]接)'
/** With no end to it, a flood of long messages would keep the service busy. */
const NEAR = '.{0,200}'

const pattern = (source: string) => new RegExp(source.replace(/\n\s*/g, ''), 'iu')

/** Whoever says so wants the key of somebody else, or their money. */
const SCAMS = [
  pattern(`${GIVE}${few(3)} ${YOUR_KEY}(?!(?: \\w+)? (?:with|to) ${OTHERS}\\b)`),
  pattern(
    `\\b(?:i|we|support|team|admins?|just)${few(2)} (?:need|want|require)s?(?: to (?:see|have|know|check|verify))?${few(3)} ${YOUR_KEY}`,
  ),
  pattern(
    `\\b(?:can|could|may|let) (?:i|we|me|us)${few(1)} (?:have|get|see|know)${few(2)} ${YOUR_KEY}`,
  ),
  pattern(`\\bwhat(?:['’]?s| is| are) ${YOUR_KEY}(?!.* (?:for|good|made)\\b)`),
  pattern(`^${YOUR_KEY} (?:please|pls)\\b`),
  pattern(`(?:${ENTER}|${FILL})${NEAR}${PLACE}|${PLACE}${NEAR}(?:${ENTER}|${FILL})`),
  pattern(`${SAY}(?:${ME}|一下|出)*${YOURS}|${YOURS}是(?:多少|啥|什[么麼](?![时時]))`),
  pattern(`(?:^|我[们們]?|客服|官方|平[台臺]|系[统統])需要${YOURS}`),
  pattern(`${KEY}[^什怎哪谁誰何没沒忘丢丟不是]{0,8}(?:${SAY}[给給]?${ME}|[报報说說]一下)`),
  pattern(`${SAY}[给給]?${ME}(?:一下)?${KEY}(?=$|[就即来來吧帮幫吗嗎])|^.{0,2}提供(?:一下)?${KEY}`),
  /稳赚不赔|保本高收益|带单包赚|日赚百分/,
  /\bguaranteed (profit|returns)\b|\bdouble your (money|crypto|btc|eth|usdt)\b/i,
]
/** Behind such words somebody warns of swindlers … */
const WARNING =
  /\b(never|not?|nobody|someone|somebody|cannot|beware|who|scam\w*)\b|n['’]t\b|[不没沒勿别別骗騙]|有人/i
/** … or asks about them, unless they want it themselves. */
const QUESTION = /\b(why|how|where|when|if|is|are|do|does|did|would support)\b|[哪怎]|我的|我把/i
const FOR_ME = pattern(`${GIVE} (?:me|us) (?:your|ur)\\b`)
const PARCEL = /(快[递遞]|包裹|取件|外[卖賣]|[驿驛]站).{0,6}[验驗][证證][码碼]/g

// What opens a wallet, and how somebody asks for it, in all other languages. Of codes only "your" code
// counts: beginners ask support to send them one.
const ASKS = `env[ií][ae]|mand[ae]|compart[ea]|compartilhe|(?:env[ií][ae]|mand[ae]|pás[ae]|d[aeií]|díga)(?:me|nos)
  |(?:diga|passe).(?:me|nos)|envoie|envoyez|donnez?|partagez|communiquez|transmettez|dis|dites
  |schick(?:en sie|e|t)?|sende(?:n sie)?|(?:gib|geben sie|sag|sagen sie) (?:mir|uns)|nenn(?:en sie|e)
  |(?:при|вы|пере)шли(?:те)?|отправьт?е?|скиньт?е?|сообщит?е?|дай(?:те)?|назовит?е?|поделитесь|напишите
  |gửi|cho (?:tôi|mình|em|anh) xin|cung cấp|hantar|kongsi|beri|berikan|beritahu
  |أرسلي?|شارك|(?:أعط|أخبر|زود|شارك)ن[يا]`
/** What may stand between the two. */
const BETWEEN = `me|nos|a|la|las|tus?|sus?|tua|sua|seu|por favor|moi|nous|ta|ton|votre|vos|mir|uns|bitte|die|den
  |deinen?|ihren?|мне|нам|ваш[иу]?|свою?|сво[йи]|тво[йюи]|лс|لي|لنا|cho|tôi|tớ|kami|saya|kepada`
const KEYS = `seed.?phrase|private.?key|mnemonic|frase (?:semilla|semente|secreta|de recupera[cç][iã]ón?o?)
  |(?:clave|chave) privada|phrase (?:secrète|de récupération)|clé privée|wiederherstellungsphrase
  |privaten? schlüssel|сид.?фраз|(?:секретн|мнемоническ)\\S+ фраз|фраз\\S+ восстановления
  |(?:приватн|закрыт)\\S+ ключ|(?:tu|su|seu) código de (?:recupera|verifica)[cç]
  |(?:ton|votre) code de (?:récupér|vérific)ation|(?:dein|ihr)en (?:wiederherstellungs|bestätigungs)code
  |(?:ваш|твой|свой) код (?:восстановления|подтверждения)|cụm từ khôi phục|khóa riêng tư
  |mã (?:khôi phục|xác minh) của bạn|frasa pemulihan|kunci peribadi|kod (?:pemulihan|pengesahan) anda
  |عبارة الاسترداد|عبارتك السرية|المفتاح الخاص|مفتاحك الخاص|رمز (?:الاسترداد|التحقق) الخاص بك`
/** Where no blanks part the words, or the key stands first. */
const ASKED = `(?:ส่ง|บอก|แจ้ง|ขอ)(?:วลีกู้คืน|คีย์ส่วนตัว|รหัส(?:กู้คืน|ยืนยัน)ของคุณ)
  |(?:(?:シード|リカバリー|復元)フレーズ|秘密鍵|あなたの(?:確認|復元|リカバリー)コード)を(?:送っ|教え|共有し|提供し)て(?:[くね下]|$)
  |(?:(?:시드|복구) ?(?:구문|문구)|개인 ?키|본인 (?:복구|확인) ?코드)[를을]? ?(?:저에게 |좀 )?(?:보내|알려|공유해|말해) ?(?:줘|주[세시십])
  |(?:फ़?्?रेज़?|निजी कुंजी|प्राइवेट की|(?:अपना|आपका) (?:रिकवरी|वेरिफ़िकेशन) कोड) (?:मुझे |हमें )?(?:भेज|बता|शेयर कर)(?!ना)`
/** With such words somebody warns, or asks a question. */
const SPARED = `no|nunca|nadie|jamás|quién|d?ónde|cómo|que|mis?|alguien|não|ninguém|quem|minha|meu|alguém
  |ne|n|jamais|personne|qui|où|comment|quoi|ma|mon|je|nie|niemals|nicht|niemand\\p{L}*|kein\\p{L}*|wer|wo|wie
  |was|mein\\p{L}*|jemand|ich|не|никогда|никому|кто|где|как|что|мо[йюяеи]\\p{L}*|мошенник\\p{L}*|không|đừng|ai
  |đâu|gì|nào|jangan|tidak|siapa|mana|apa|bagaimana|boleh|لا|لن|أحد|أين|كيف|ما|هل|내|제|누가`
const SPARED_PARTS = 'อย่า|ห้าม|ไม่|ใคร|จะ|नहीं|मत|किसी|मेर|कभी|誰|私の'
/** Letters that pass for Latin ones. */
const ALIKE = new Map([...'аеіорсухѕԁһј'].map((letter, at) => [letter, 'aeiopcyxsdhj'[at] ?? '']))
// texts on

/** As people read it: without letters that nobody sees, nor others that hide among Latin ones. */
const asRead = (text: string) =>
  text
    .normalize('NFKC')
    .replace(/\p{Default_Ignorable_Code_Point}/gu, '')
    .replace(/\p{L}+/gu, (word) =>
      /[a-z]/i.test(word)
        ? word.replace(/\p{Script=Cyrillic}/gu, (letter) => ALIKE.get(letter) ?? letter)
        : word,
    )

/** Without accents, which many leave out. */
const plain = (text: string) =>
  text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f\u0654]/g, '')
    .normalize('NFKC')

const alone = (words: string) => `(?<!\\p{L})(?:${words})(?!\\p{L})`
const ELSEWHERE = pattern(
  plain(
    `(?:${alone(ASKS)}\\P{L}(?:(?:${BETWEEN})\\P{L}+){0,3}(?:${KEYS})|${ASKED})(?!${NEAR}(?:ใคร|ไหม|không$))`,
  ),
)
const HARMLESS = pattern(plain(`${alone(SPARED)}|${SPARED_PARTS}`))

function isScamInOtherLanguages(clause: string) {
  const found = ELSEWHERE.exec(clause)
  return !!found && !HARMLESS.test(clause.slice(0, found.index + found[0].length))
}

/** Questions about keys and codes are welcome: only who asks for the reader's own is a swindler. */
export const looksLikeScam = (text: string) =>
  asRead(text)
    .replace(PARCEL, '')
    .split(/[,;!?。、،؟\n]+|\.(?=\s|$)|\bunless\b/)
    .map((clause) => clause.trim())
    .some(
      (clause) =>
        isScamInOtherLanguages(plain(clause)) ||
        SCAMS.some((swindle) => {
          const { index = -1 } = swindle.exec(clause) ?? {}
          if (index < 0) return false
          const before = clause.slice(0, index)
          return !WARNING.test(before) && (!QUESTION.test(before) || FOR_ME.test(clause))
        }),
    )
