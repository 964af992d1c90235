/*
 * Shows a new recovery code and lets the user finish only after confirming that it has been
 * written down. The caller supplies the code and decides what happens next.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { CodeToKeep, WrittenDown } from './CodeToKeep'

export function ShowCodeStep({ code, onDone }: { code: string; onDone: () => void }) {
  const t = useT()
  // Belongs to the mounted component, not to the code, so a changed code alone doesn't clear the
  // tick.
  const [acknowledged, setAcknowledged] = useState(false)

  return (
    <>
      <View style={S.card}>
        <Text style={[S.label, { marginBottom: 0 }]}>{t('你的恢复码')}</Text>
        <CodeToKeep code={code} />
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
