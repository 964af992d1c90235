import type { Phone } from './harness'

export async function sendMessage(phone: Phone, text: string) {
  await phone.get('chat-input').fill(text)
  await phone.button('Send').click()
}

/** For `expect.poll`: counts the visible elements with exactly this text. */
export const countText = (phone: Phone, text: string) => () =>
  phone.page.getByText(text, { exact: true }).filter({ visible: true }).count()
