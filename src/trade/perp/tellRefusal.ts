import { Alert } from '../../platform/alert'
import { NO_MARGIN } from './order'

/** Says what is wrong with an order, and leads to more margin where that would help. */
export function tellRefusal(refusal: string, t: (text: string) => string, onTopUp: () => void) {
  if (refusal !== NO_MARGIN) return Alert.alert(t(refusal))
  Alert.alert(t(refusal), t('请减少数量,或先充值保证金'), [
    { text: t('取消'), style: 'cancel' },
    { text: t('充值'), onPress: onTopUp },
  ])
}
