import { translated } from '../../i18n/i18n'
import { askToConfirm, showMessage } from '../../ui/dialogs'
import { NO_MARGIN } from './order'

/** Shows what is wrong with an order, and offers a deposit if the margin is too low. */
export async function showOrderError(refusal: string, onTopUp: () => void) {
  const title = translated(refusal)
  if (refusal !== NO_MARGIN) return void showMessage(title)
  const advice = translated('请减少数量,或先充值保证金')
  if (await askToConfirm(title, advice, translated('充值'))) onTopUp()
}
