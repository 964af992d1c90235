const RIGHT_TO_LEFT_MARK = '\u200F'
const LEFT_TO_RIGHT_MARK = '\u200E'
const isolated = (run: string) => `\u2066${run}\u2069`

/** For somebody's own words: they may run the other way than those around them. */
export const isolate = (words: string) => `\u2068${words}\u2069`

const FROM_RIGHT = /[\u0590-\u08ff]/

/** For what fills a place in a sentence, which a name that runs from the right would else turn. */
export const isolatePlaceholder = (words: string, sentence: string) =>
  FROM_RIGHT.test(words) && !FROM_RIGHT.test(sentence) ? LEFT_TO_RIGHT_MARK + isolate(words) : words

/** From the first to the last letter or digit between two spaces, with what tells an amount; or a call. */
const word = String.raw`(?:\w+\([^\s()]*\)|[@#+−-]?[$€]?[A-Za-z0-9](?:[^\s\p{Script=Arabic}\u200E\u200F\u2066-\u2069،؛]*[A-Za-z0-9%/])?[%$€]?)`
/** What somebody called a room or a group stands in a line of its own. */
const ownLine = String.raw`^(?! ?·)(?=.*[A-Za-z])[^\p{Script=Arabic}\n]+$`
/** "0.5 ETH", "Face ID" and "Wallet 1" belong together; two figures side by side do not. */
const run = new RegExp(
  String.raw`${ownLine}|${word}(?: (?=[A-Za-z])${word}|(?<=[A-Za-z]) (?=\d)${word})*`,
  'gmu',
)

/** Arabic, or the rest of a line that another text began: " · 0x5290…". */
const inSentence = /\p{Script=Arabic}|^ ?· ?\S/u

/**
 * For a text on a screen that reads from right to left: amounts, addresses and Latin names keep their
 * own order, and the sentence around them runs from the right even when it begins with one of them.
 * Letters and digits alone stay as they are, since somebody may copy an address from the screen.
 */
export function isolateLatin(text: string): string {
  if (inSentence.test(text)) return RIGHT_TO_LEFT_MARK + text.replace(run, isolated)
  const isAmount = /\d/.test(text) && /[^\d.,:]/.test(text) && !/\p{L}/u.test(text)
  return isAmount ? LEFT_TO_RIGHT_MARK + text : text
}
