import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { CodeToKeep, WrittenDown } from './CodeToKeep'

const warning = { fontSize: 13, lineHeight: 20, color: theme.color.text }

export function ShowCodeStep({ code, onDone }: { code: string; onDone: () => void }) {
  const t = useT()
  const [acknowledged, setAcknowledged] = useState(false)

  return (
    <>
      <View style={S.card}>
        <Text style={[S.label, { marginBottom: 0 }]}>{t('你的恢复码')}</Text>
        <CodeToKeep code={code} />
      </View>
      <View style={[S.card, { gap: 8, backgroundColor: theme.color.primaryTint }]}>
        <Text style={warning}>
          {t(
            '恢复码只显示这一次,不会保存在手机里。之后只能在「设置 - 备份恢复码」里重新生成新的恢复码,旧码随即失效。',
          )}
        </Text>
        <Text style={warning}>
          {t('恢复码加上你的邮箱就能接管这个钱包,务必抄在纸上离线保管,不要截图或存到联网的地方。')}
        </Text>
      </View>
      <View style={{ paddingTop: 6 }}>
        <WrittenDown checked={acknowledged} onChange={setAcknowledged} />
      </View>
      <GradientButton
        label={t('完成备份')}
        disabled={!acknowledged}
        onPress={onDone}
        testID="recovery-finish"
      />
    </>
  )
}
