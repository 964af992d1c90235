import { useEffect, useState } from 'react'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { deviceAuthAvailable } from '../lock/deviceAuth'

/** Says before money depends on it that a phone without a screen lock cannot pay. */
export function ScreenLockNote() {
  const t = useT()
  const [missing, setMissing] = useState(false)
  useEffect(() => {
    void deviceAuthAvailable().then((available) => setMissing(!available))
  }, [])

  if (!missing) return null
  return (
    <Text style={[S.card, { fontSize: 14, lineHeight: 21, color: theme.color.redInk }]}>
      {t(
        '这台手机没有设置锁屏:没有它不能转账,谁拿到手机都能看到你的钱包。请先在系统设置里设置锁屏密码、指纹或面容。',
      )}
    </Text>
  )
}
