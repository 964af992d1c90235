/*
 * Shows the community rules in a dialog until they are accepted, and remembers the acceptance on
 * the device. Each focus of the surrounding screen reads the stored flag, and the dialog opens
 * only if there is none. Accepting stores the flag; declining stores nothing and tells the caller.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { Pressable, ScrollView, StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { webHost } from '../../platform/settings'
import { DialogCard } from '../../ui/DialogCard'
import { Text } from '../../ui/Text'
import { type Palette, S, useThemedStyles } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'

/**
 * The key holds no user id, so one acceptance counts for every account on the device. A different
 * key would ask everybody again.
 */
const KEY = 'vx_im_eula_v1'

/** Asks for the rules of the community to be accepted, at every visit until they are. */
export function CommunityPledge({ onDecline }: { onDecline?: () => void }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const [isOpen, setIsOpen] = useState(false)

  // useCallback keeps the effect the same between renders. A new function each time would run the
  // cleanup after the dialog opened, and close it again.
  useFocusEffect(
    useCallback(() => {
      // Turns false on blur, so that a read that finishes late does not open the dialog on a
      // screen the user has left.
      let isHere = true
      AsyncStorage.getItem(KEY).then(
        (accepted) => isHere && !accepted && setIsOpen(true),
        () => {}, // Nobody is asked twice because the device forgot for a moment.
      )
      return () => {
        isHere = false
        setIsOpen(false) // Another screen may ask now.
      }
    }, []),
  )

  function accept() {
    // Closes without waiting for the write, so slow storage does not hold the user up.
    setIsOpen(false)
    AsyncStorage.setItem(KEY, '1').catch(() => {}) // The next visit asks again.
  }

  // Also serves as the onClose of the dialog, so dismissing it counts as declining.
  function decline() {
    setIsOpen(false)
    onDecline?.()
  }

  if (!isOpen) return null
  return (
    // While a layer fades in, browsers let it miss the back gesture.
    <DialogCard keepOpen animationType="none" onClose={decline} style={styles.card}>
      <Text role="heading" style={styles.title}>
        {t('社区公约')}
      </Text>
      <ScrollView style={{ flexShrink: 1 }}>
        <Text style={styles.text}>
          {t(
            '使用聊天即表示你同意:不发布骚扰、辱骂、色情、诈骗或任何违法内容。我们对冒犯性内容和滥用用户零容忍,会在 24 小时内处理举报并移除违规者。你可以随时拉黑或举报任何用户。',
          )}
        </Text>
      </ScrollView>
      <Pressable role="link" onPress={() => openUrl(`${webHost}/terms`).catch(() => {})}>
        <Text style={styles.link}>{t('查看完整服务条款')}</Text>
      </Pressable>
      <GradientButton label={t('同意并继续')} onPress={accept} height={48} />
      <Pressable role="button" onPress={decline} style={styles.decline}>
        <Text style={S.muted}>{t('不同意')}</Text>
      </Pressable>
    </DialogCard>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    card: { gap: 14, paddingBottom: 8 },
    title: { fontSize: 19, fontWeight: '800', textAlign: 'center', color: color.text },
    text: { fontSize: 14, lineHeight: 21, color: color.sub },
    link: { fontSize: 14, fontWeight: '600', textAlign: 'center', color: color.primary },
    decline: { alignItems: 'center', paddingVertical: 10 },
  })
