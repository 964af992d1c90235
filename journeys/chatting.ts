import type { Phone } from './harness'

/** Sends words to the chat that is open. */
export async function say(phone: Phone, words: string) {
  await phone.get('chat-input').fill(words)
  await phone.button('Send').click()
}

/** For `expect.poll`: how often the screen shows exactly these words. */
export const count = (phone: Phone, words: string) => () =>
  phone.page.getByText(words, { exact: true }).filter({ visible: true }).count()
