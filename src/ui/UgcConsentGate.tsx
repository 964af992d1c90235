import AsyncStorage from '@react-native-async-storage/async-storage'
import { useFocusEffect } from '@react-navigation/native'
import { type ReactNode, useCallback, useState } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useT } from '../i18n/i18n'
import { openUrl } from '../platform/links'
import { webHost } from '../platform/settings'
import { DialogCard } from './DialogCard'
import { LinkButton } from './LinkButton'
import { Heading, Text } from './Text'
import { color } from './theme'
import { GradientButton } from './walletKit'

/** Chats and live rooms have the same rules, so users agree only once. */
const AGREED_KEY = 'vx_live_eula_v1'

type Props = {
  onDecline?: () => void
  /** Content with modals, which wait for the agreement because iOS shows one modal at a time. */
  children?: ReactNode
}

/** Asks the user to accept the community rules, at every visit until they do. */
export function UgcConsentGate({ onDecline, children }: Props) {
  const t = useT()
  const [state, setState] = useState<'unknown' | 'asked' | 'agreed'>('unknown')

  useFocusEffect(
    useCallback(() => {
      let isMounted = true
      AsyncStorage.getItem(AGREED_KEY).then(
        (agreed) => isMounted && setState(agreed ? 'agreed' : 'asked'),
        () => isMounted && setState('agreed'), // If the storage is broken, the app would ask forever.
      )
      return () => {
        isMounted = false
        setState((current) => (current === 'asked' ? 'unknown' : current)) // The user may agree on another screen.
      }
    }, []),
  )

  function decline() {
    setState('unknown')
    onDecline?.()
  }

  function agree() {
    setState('agreed')
    AsyncStorage.setItem(AGREED_KEY, '1').catch(() => {}) // Asked again at the next visit.
  }

  if (state === 'agreed') return children
  if (state === 'unknown') return null
  return (
    <DialogCard keepOpen onClose={decline}>
      <Heading style={styles.title}>{t('社区公约')}</Heading>
      <ScrollView style={{ flexShrink: 1 }}>
        <Text style={styles.rules}>
          {t(
            '使用聊天和直播即表示你同意:不发布或传播骚扰、辱骂、色情、诈骗或任何违法内容,不骚扰其他用户。我们对冒犯性内容和滥用用户零容忍,会在 24 小时内处理举报并移除违规者。你可以随时屏蔽或举报任何用户与直播间。',
          )}
        </Text>
      </ScrollView>
      <LinkButton
        label={t('查看完整服务条款')}
        onPress={() => void openUrl(`${webHost}/terms`).catch(() => {})}
      />
      <GradientButton label={t('同意并继续')} onPress={agree} />
      <LinkButton quiet label={t('不同意')} onPress={decline} />
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  title: { marginBottom: 10, fontSize: 18, fontWeight: '800', textAlign: 'center' },
  rules: { fontSize: 14, lineHeight: 21, color: color.muted },
})
