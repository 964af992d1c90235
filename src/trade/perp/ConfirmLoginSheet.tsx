import { useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'

type Props = {
  visible: boolean
  isLoggingIn: boolean
  onCancel: () => void
  onConfirm: () => void
}

/** Asks before the wallet signs the exchange's login message. */
export function ConfirmLoginSheet({ visible, isLoggingIn, onCancel, onConfirm }: Props) {
  const t = useT()
  const tc = useTradeColors()
  return (
    <Sheet
      visible={visible}
      onClose={isLoggingIn ? () => {} : onCancel}
      title={t('确认登录合约')}
      cta={t('确认')}
      ctaLoading={isLoggingIn}
      onCta={onConfirm}
    >
      <Text style={{ color: tc.sub, lineHeight: 20 }}>
        {t('首次使用需签名登录(Face ID),自动创建合约账户。')}
      </Text>
    </Sheet>
  )
}
