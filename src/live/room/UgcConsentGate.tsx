import AsyncStorage from '@react-native-async-storage/async-storage'
import { type ReactNode, useEffect, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { LinkButton } from '../../account/sheetKit'
import { useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { webHost } from '../../platform/settings'
import { DialogCard } from '../../ui/DialogCard'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'

/** Where the agreement to the rules of the live rooms is kept. */
export const LIVE_RULES_KEY = 'vx_live_eula_v1'

type Props = {
  storageKey: string
  onDecline: () => void
  /** Layers that wait for the agreement: phones show one at a time. */
  children?: ReactNode
}

/** Asks once per device to agree to the community rules. */
export function UgcConsentGate({ storageKey, onDecline, children }: Props) {
  const t = useT()
  const [state, setState] = useState<'unknown' | 'asked' | 'agreed'>('unknown')

  useEffect(() => {
    let isCurrent = true
    AsyncStorage.getItem(storageKey).then(
      (agreed) => {
        if (isCurrent) setState(agreed ? 'agreed' : 'asked')
      },
      () => setState('agreed'), // Rather not asked than asked for ever.
    )
    return () => {
      isCurrent = false
    }
  }, [storageKey])

  const decline = () => {
    setState('unknown')
    onDecline()
  }
  const agree = () => {
    AsyncStorage.setItem(storageKey, '1').catch(() => {}) // Asked again at the next visit.
    setState('agreed')
  }

  if (state === 'agreed') return children
  if (state === 'unknown') return null
  return (
    // While a layer fades in, browsers let it miss the back gesture.
    <DialogCard keepOpen animationType="none" onClose={decline}>
      <ScrollView style={{ flexGrow: 0 }}>
        <Text style={styles.title}>{t('社区公约')}</Text>
        <Text style={styles.rules}>
          {t(
            '进入直播间即表示你同意:不发布或传播骚扰、辱骂、色情、诈骗或任何违法内容,不骚扰其他用户。我们对冒犯性内容和滥用用户零容忍,会在 24 小时内处理举报并移除违规者。你可以随时屏蔽或举报任何用户与直播间。',
          )}
        </Text>
      </ScrollView>
      <LinkButton
        label={t('查看完整服务条款')}
        onPress={() => void openUrl(`${webHost}/terms`).catch(() => {})}
      />
      <GradientButton label={t('同意并继续')} onPress={agree} />
      <LinkButton label={t('不同意')} onPress={decline} />
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  title: { fontFamily: theme.ff.bold, fontSize: 19, color: theme.color.text, marginBottom: 10 },
  rules: { fontSize: 14, lineHeight: 22, color: theme.color.muted },
})
