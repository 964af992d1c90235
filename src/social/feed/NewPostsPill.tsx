/*
 * Watches one feed scope for newer posts while its screen has focus, and shows a floating button
 * that reloads the feed. Three triggers share one check: gaining focus, a repeating timer and
 * onFeedTickle. A check can only show the pill; a change of the newest post or a finished reload
 * hides it.
 */
import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { AppState, StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { onFeedTickle } from '../../platform/feedTickle'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'
import { newestOf, type Scope, useFeed } from '../kit/useFeed'

const CHECK_MS = 30_000

type Props = {
  scope: Scope
  /** Distance from the top, so that the pill doesn't cover the header. */
  top: number
}

/** A button that appears above the feed when there are new posts. */
export function NewPostsPill({ scope, top }: Props) {
  const t = useT()
  const { reload } = useFeed.getState()
  const [hasNews, setHasNews] = useState(false)

  // Hide it after any reload.
  const newest = useFeed((feeds) => newestOf(feeds[scope]))
  useEffect(() => setHasNews(false), [newest])

  useFocusEffect(
    useCallback(() => {
      // Retried at the next check.
      async function check() {
        // Nobody sees the feed in the background, so the request is spared.
        if (AppState.currentState === 'background') return
        const found = await useFeed
          .getState()
          .hasNews(scope)
          .catch(() => false)
        // A false answer leaves a visible pill alone, so a failed check, which counts as false,
        // can't take it away.
        if (found) setHasNews(true)
      }
      void check()
      const stopRepeating = repeatWhileVisible(check, CHECK_MS)
      const stopListening = onFeedTickle(check)
      // Runs on blur, on unmount and when scope changes. Without it, another timer and listener
      // would be added at each focus.
      return () => {
        stopRepeating()
        stopListening()
      }
    }, [scope]),
  )

  if (!hasNews) return null
  // The then also hides the pill when a reload leaves newest as it was, a case in which the effect
  // above doesn't run.
  return (
    <Touch
      onPress={() => void reload(scope).then(() => setHasNews(false))}
      style={[styles.pill, { top }]}
    >
      <Icon name="repost" size={14} color={'#fff'} />
      <Text style={styles.label}>{t('有新动态')}</Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  pill: {
    ...inRow,
    position: 'absolute',
    alignSelf: 'center',
    gap: 6,
    paddingHorizontal: 16,
    paddingVertical: 9,
    borderRadius: 999,
    backgroundColor: color.primaryH,
    shadowColor: '#0B1B33',
    shadowOpacity: 0.25,
    shadowRadius: 8,
    shadowOffset: { width: 0, height: 3 },
    elevation: 4,
  },
  label: { fontSize: 13, fontWeight: '700', color: '#fff' },
})
