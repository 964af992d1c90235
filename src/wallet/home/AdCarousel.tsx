/*
 * Shows a horizontal strip of banners, or of text cards when there are no banners, with a row of
 * dots below. `useAutoAdvance` owns the scroll view's ref and the current index: its timer scrolls
 * to the next card, and the scroll events report where the strip came to rest. Both the timer and
 * a finger cause scroll events, so `isAutomatic` records which of them is moving the strip. A
 * swipe sets `held`, which stops the timer until a pause has passed.
 */
import { useIsFocused } from '@react-navigation/native'
import { Image } from 'expo-image'
import { useEffect, useRef, useState } from 'react'
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import type { HomeBanner } from '../../api/account'
import { fmtT, type LangCode, useT } from '../../i18n/i18n'
import { useReducedMotion } from '../../platform/reducedMotion'
import { useWindowWidth } from '../../platform/useWindowWidth'
import { leftToRight } from '../../ui/leftToRight'
import { NextFrame } from '../../ui/NextFrame'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, theme } from '../../ui/theme'

export type CarouselTextCard = { key: string; title: string; sub: string; onPress: () => void }

type Props = {
  items: HomeBanner[]
  /** Shown while the service has no banners. */
  fallback: CarouselTextCard[]
  onOpen: (banner: HomeBanner) => void
  lang: LangCode
}

const MARGIN = 16
const GAP = 12
const ADVANCE_MS = 4500
const PAUSE_AFTER_SWIPE_MS = 6000
/** After this time without a scroll event, the carousel has stopped. */
const SCROLL_END_MS = 150

/** Advances the cards automatically, and pauses after a swipe. */
function useAutoAdvance(count: number, step: number) {
  const scrollView = useRef<ScrollView>(null)
  const [index, setIndex] = useState(0)
  const [held, setHeld] = useState(false)
  const isFocused = useIsFocused()
  const lessMotion = useReducedMotion()
  // Refs, because the handlers need the current values and a change must not cause a render.
  const isAutomatic = useRef(false)
  const stillTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const resumeTimer = useRef<ReturnType<typeof setTimeout>>(undefined)

  // Each run plans a single step. The step changes `index`, which runs the effect again and plans
  // the next one. Nothing is planned for fewer than two cards, after a swipe, on an unfocused
  // screen or with reduced motion.
  useEffect(() => {
    if (count < 2 || held || !isFocused || lessMotion) return
    const timer = setTimeout(() => {
      // Wraps around: with 3 cards, index 2 gives 3 % 3 = 0, and the strip scrolls back to the
      // first card.
      const next = (index + 1) % count
      // Set before scrolling, otherwise `onScroll` would take the events of this scroll for a
      // swipe and hold the carousel.
      isAutomatic.current = true
      scrollView.current?.scrollTo({ x: next * step, animated: true })
      setIndex(next)
    }, ADVANCE_MS)
    return () => clearTimeout(timer)
  }, [index, count, step, held, isFocused, lessMotion])

  // The other effect clears its own timer. These two are started by scroll events, so they need
  // clearing on unmount.
  useEffect(
    () => () => {
      clearTimeout(stillTimer.current)
      clearTimeout(resumeTimer.current)
    },
    [],
  )

  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { x } = nativeEvent.contentOffset
    // Each event restarts the wait, so the callback below runs only after 150 ms without events.
    // Clearing the resume timer keeps an earlier swipe from ending the hold during a new one.
    clearTimeout(stillTimer.current)
    clearTimeout(resumeTimer.current)
    if (!isAutomatic.current) setHeld(true)
    stillTimer.current = setTimeout(() => {
      isAutomatic.current = false
      // Rounds to the nearest card: at a step of 355, an offset of 700 gives 1.97 and so index 2.
      setIndex(Math.round(x / step))
      // The advance timer starts afresh when the hold ends, so the next automatic step comes 6000
      // + 4500 ms after the strip was found at rest.
      resumeTimer.current = setTimeout(() => setHeld(false), PAUSE_AFTER_SWIPE_MS)
    }, SCROLL_END_MS)
  }

  // Runs when a finger moves on the strip. If that happens during an automatic scroll, the events
  // that follow count as a swipe.
  const stopAutoAdvance = () => {
    isAutomatic.current = false
  }

  return { scrollView: scrollView, index, onScroll, stopAutoAdvance: stopAutoAdvance }
}

export function AdCarousel({ items, fallback, onOpen, lang }: Props) {
  const t = useT()
  const width = useWindowWidth() - 2 * MARGIN
  const size = { width, height: Math.round(width / 2) }
  // Distance between the starts of two cards, so the card at position n rests at n * step. A
  // window of 375 gives cards of 343 by 172 and a step of 355. With the margins, 3 cards are 1085
  // wide, and the furthest offset is 710, exactly 2 steps.
  const step = width + GAP
  const count = items.length || fallback.length
  const { scrollView, index, onScroll, stopAutoAdvance } = useAutoAdvance(count, step)

  // Comes after the hooks, which must run in the same order on every render.
  if (count === 0) return null

  return (
    <View>
      <ScrollView
        ref={scrollView}
        horizontal
        showsHorizontalScrollIndicator={false}
        snapToInterval={step}
        pagingEnabled // browsers ignore `snapToInterval` and snap to each card
        decelerationRate="fast"
        scrollEventThrottle={16}
        onScroll={onScroll}
        onTouchMove={stopAutoAdvance}
        style={[styles.scrollView, leftToRight]}
        contentContainerStyle={{ paddingHorizontal: MARGIN, gap: GAP }}
      >
        {items.map((banner, position) => (
          <Touch
            key={banner.id}
            style={[styles.card, size]}
            disabled={banner.linkType === 'none'}
            onPress={() => onOpen(banner)}
            aria-label={fmtT(t('横幅 {n}/{total}'), { n: position + 1, total: count })}
            testID={`banner-${banner.id}`}
          >
            <Image
              alt=""
              source={(lang === 'en' && banner.imageUrlEn) || banner.imageUrl}
              contentFit="cover"
              style={StyleSheet.absoluteFill}
            />
          </Touch>
        ))}
        {items.length === 0 &&
          fallback.map((card) => (
            <Touch
              key={card.key}
              style={[styles.card, styles.textCard, size]}
              onPress={card.onPress}
            >
              <NextFrame>
                <Text style={styles.title}>{card.title}</Text>
                <Text numberOfLines={2} style={styles.sub}>
                  {card.sub}
                </Text>
              </NextFrame>
            </Touch>
          ))}
      </ScrollView>
      {count > 1 && (
        <View style={styles.dots}>
          {(items.length ? items.map(({ id }) => id) : fallback.map(({ key }) => key)).map(
            (key, position) => (
              <View key={key} style={[styles.dot, position === index && styles.dotOn]} />
            ),
          )}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  // Only for browsers: cards snap to the margin instead of the edge.
  scrollView: { scrollPaddingInline: MARGIN } as ViewStyle,
  card: { borderRadius: theme.radius.xl, overflow: 'hidden', backgroundColor: color.surface2 },
  textCard: { justifyContent: 'center', padding: 22, gap: 6, backgroundColor: color.primaryTint },
  title: { fontFamily: ff.display, fontSize: 20, color: color.text },
  sub: { fontSize: 14, color: color.muted },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: 6, marginTop: 10 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: color.border },
  dotOn: { width: 16, backgroundColor: color.primary },
})
