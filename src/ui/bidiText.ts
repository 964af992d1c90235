const RIGHT_TO_LEFT_MARK = '\u200F'
const LEFT_TO_RIGHT_MARK = '\u200E'
const isolateRun = (run: string) => `\u2066${run}\u2069`

/** Isolates a text of unknown direction, such as a user's name, from the text around it. */
export const isolate = (text: string) => `\u2068${text}\u2069`

const FROM_RIGHT = /[\u0590-\u08ff]/

/** Isolates a value in a sentence: a right-to-left name would reorder a left-to-right sentence. */
export const isolatePlaceholder = (text: string, sentence: string) =>
  FROM_RIGHT.test(text) && !FROM_RIGHT.test(sentence) ? LEFT_TO_RIGHT_MARK + isolate(text) : text

/** A word of Latin letters or digits, including the signs of an amount, or a call such as "approve(0)". */
const latinWord = String.raw`(?:\w+\([^\s()]*\)|[@#+−-]?[$€]?[A-Za-z0-9](?:[^\s\p{Script=Arabic}\u200E\u200F\u2066-\u2069،؛]*[A-Za-z0-9%/])?[%$€]?)`
/** A whole line without Arabic, such as the title of a room. */
const latinLine = String.raw`^(?! ?·)(?=.*[A-Za-z])[^\p{Script=Arabic}\n]+$`
/** "0.5 ETH", "Face ID" and "Wallet 1" stay together, but two adjacent numbers don't. */
const run = new RegExp(
  String.raw`${latinLine}|${latinWord}(?: (?=[A-Za-z])${latinWord}|(?<=[A-Za-z]) (?=\d)${latinWord})*`,
  'gmu',
)

/** Arabic, or the rest of a line after another text, such as " · 0x5290…". */
const isSentence = /\p{Script=Arabic}|^ ?· ?\S/u

/**
 * Adds direction marks to bidirectional text: amounts, addresses and Latin names keep their
 * order, and a sentence starts at the right, even if its first word is Latin. Plain codes and
 * addresses stay unchanged, because users may copy them.
 */
export function isolateLatin(text: string): string {
  if (isSentence.test(text)) return RIGHT_TO_LEFT_MARK + text.replace(run, isolateRun)
  const isAmount = /\d/.test(text) && /[^\d.,:]/.test(text) && !/\p{L}/u.test(text)
  return isAmount ? LEFT_TO_RIGHT_MARK + text : text
}
