/*
 * Stacks the live rooms of a group in a strip behind a window one row high, and slides to the next
 * row at a fixed interval. A timer advances `position`, and the `index` derived from it decides
 * the visible row, the counter and the room that a press opens. A second effect moves the strip
 * whenever `index` changes.
 */
import { useEffect, useRef, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { nativeDriver } from '../../platform/animationDriver'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'
import type { GroupLive } from '../store/records'

/**
 * The bar, its window and each row share this height. The strip moves by multiples of it, so a row
 * of another height would stop out of place.
 */
const ROW = 46
/**
 * Has to stay longer than the slide of 420 ms, or a slide would be cut off by the next one.
 */
const SHOWN_MS = 3500

type Props = { lives: GroupLive[]; onOpen(live: GroupLive): void }

/** Shows the live rooms of a group in turn. */
export function GroupLiveBar({ lives, onOpen }: Props) {
  const t = useT()
  const count = lives.length
  const [position, setPosition] = useState(0)
  // The list may have become shorter.
  const index = position < count ? position : 0
  // Kept in a ref, so that the strip holds its place across renders.
  const offset = useRef(new Animated.Value(0)).current

  useEffect(() => {
    // A single room has nothing to take turns with.
    if (count < 2) return
    // A position beyond the list is displayed as row 0, so the next one is row 1. With two rooms,
    // 4 leads to 1 % 2 = 1, and 1 leads to 2 % 2 = 0.
    const next = () => setPosition((current) => (current < count ? current + 1 : 1) % count)
    const timer = setInterval(next, SHOWN_MS)
    return () => clearInterval(timer)
  }, [count])

  useEffect(() => {
    // Row 2 lies at -92. After the last row the strip slides back over all the others to the
    // first.
    const slide = Animated.timing(offset, {
      toValue: -index * ROW,
      duration: 420,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: nativeDriver,
    })
    slide.start()
    // Stops a slide still in progress, so that the next one starts from where the strip is.
    return () => slide.stop()
  }, [index, offset])

  // Undefined for an empty list. The return comes after the hooks because React needs them to run
  // in every render.
  const shown = lives[index]
  if (!shown) return null
  return (
    <Touch onPress={() => onOpen(shown)} style={styles.bar}>
      <View style={styles.tag}>
        <View style={styles.pulses}>
          {[0, 1, 2].map((bar) => (
            <Pulse key={bar} bar={bar} />
          ))}
        </View>
        <Text style={styles.tagText}>{t('直播中')}</Text>
      </View>
      <View style={styles.window}>
        <Animated.View style={{ transform: [{ translateY: offset }] }}>
          {lives.map((live) => (
            <View key={live.code} style={styles.row} aria-hidden={live !== shown}>
              <PersonAvatar
                person={{ userId: live.hostUserId, avatarUrl: live.hostAvatar }}
                size={30}
              />
              <View style={styles.texts}>
                <OneLine style={styles.title}>{live.title}</OneLine>
                <OneLine style={styles.host}>{live.hostName || t('主播')}</OneLine>
              </View>
            </View>
          ))}
        </Animated.View>
      </View>
      {count > 1 && <Text style={styles.host}>{`${index + 1}/${count}`}</Text>}
      <View style={styles.enter}>
        <Text style={styles.tagText}>{t('进入')}</Text>
      </View>
    </Touch>
  )
}

/** An animated bar of the sound icon. */
function Pulse({ bar }: { bar: number }) {
  // Starts at the low point of the loop, so that repeating causes no jump.
  const height = useRef(new Animated.Value(0.35)).current
  useEffect(() => {
    // The bars take 380, 470 and 560 ms for each stroke, so they drift out of step.
    const to = (toValue: number) =>
      Animated.timing(height, {
        toValue,
        duration: 380 + 90 * bar,
        useNativeDriver: nativeDriver,
      })
    const loop = Animated.loop(Animated.sequence([to(1), to(0.35)]))
    loop.start()
    return () => loop.stop()
  }, [height, bar])
  return <Animated.View style={[pulse, { transform: [{ scaleY: height }] }]} />
}

/**
 * The height stays fixed and is scaled by a transform, because the native driver can't animate
 * layout properties such as height.
 */
const pulse = { width: 2, height: 9, borderRadius: 1, backgroundColor: '#fff' }

const styles = StyleSheet.create({
  bar: {
    ...inRow,
    gap: 8,
    height: ROW,
    paddingHorizontal: 12,
    backgroundColor: color.surface,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: color.border,
  },
  tag: {
    ...inRow,
    gap: 4,
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: 8,
    backgroundColor: color.redInk,
  },
  pulses: { ...inRow, gap: 2 },
  tagText: { color: '#fff', fontSize: 12, fontWeight: '700' },
  window: { flex: 1, height: ROW, overflow: 'hidden' },
  row: { ...inRow, height: ROW, gap: 8 },
  texts: { flex: 1 },
  title: { color: color.text, fontSize: 13, fontWeight: '600' },
  host: { color: color.muted, fontSize: 11 },
  enter: {
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderRadius: 999,
    backgroundColor: color.redInk,
  },
})
