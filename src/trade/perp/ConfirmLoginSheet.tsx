/*
 * Shows a sheet that explains the login signature and lets the user cancel or confirm. It keeps no
 * state: the parent performs the login in onConfirm and reports its progress through isLoggingIn.
 */
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'

type Props = {
  visible: boolean
  /**
   * While true, the sheet's close handler does nothing and the cancel button is disabled, so a
   * login under way can't be dismissed halfway.
   */
  isLoggingIn: boolean
  onCancel: () => void
  onConfirm: () => void
}

/** Asks before the wallet signs the exchange's login message. */
export function ConfirmLoginSheet({ visible, isLoggingIn, onCancel, onConfirm }: Props) {
  const t = useT()
  return (
    <Sheet visible={visible} onClose={isLoggingIn ? () => {} : onCancel} title={t('确认登录合约')}>
      <Text style={{ color: tc.sub, lineHeight: 20 }}>
        {t('首次使用需签名登录(Face ID),自动创建合约账户。')}
      </Text>
      <View style={{ flexDirection: 'row', gap: 10, marginTop: 20 }}>
        <GradientButton
          tone="quiet"
          label={t('取消')}
          disabled={isLoggingIn}
          onPress={onCancel}
          style={{ flex: 1 }}
        />
        <GradientButton
          label={t('确认')}
          loading={isLoggingIn}
          onPress={onConfirm}
          style={{ flex: 1 }}
        />
      </View>
    </Sheet>
  )
}
