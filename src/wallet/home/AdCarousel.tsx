import { Image } from 'expo-image'
import { useEffect, useRef, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import type { HomeBanner } from '../../api/account'
import type { LangCode } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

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
const TURN_MS = 4500
const REST_AFTER_SWIPE_MS = 6000

export function AdCarousel({ items, fallback, onOpen, lang }: Props) {
  const scroll = useRef<ScrollView>(null)
  const [index, setIndex] = useState(0)
  const [held, setHeld] = useState(false)
  const resting = useRef<ReturnType<typeof setTimeout>>(undefined)
  const width = useWindowDimensions().width - 2 * MARGIN
  const size = { width, height: Math.round(width / 2) }
  const step = width + GAP
  const count = items.length || fallback.length

  useEffect(() => {
    if (count < 2 || held) return
    const timer = setInterval(() => {
      setIndex((now) => {
        const next = (now + 1) % count
        scroll.current?.scrollTo({ x: next * step, animated: true })
        return next
      })
    }, TURN_MS)
    return () => clearInterval(timer)
  }, [count, step, held])

  useEffect(() => () => clearTimeout(resting.current), [])

  const hold = () => {
    clearTimeout(resting.current)
    setHeld(true)
  }
  const rest = (offset: number) => {
    setIndex(Math.round(offset / step))
    clearTimeout(resting.current)
    resting.current = setTimeout(() => setHeld(false), REST_AFTER_SWIPE_MS)
  }

  if (count === 0) return null

  return (
    <View>
      <ScrollView
        ref={scroll}
        horizontal
        showsHorizontalScrollIndicator={false}
        snapToInterval={step}
        decelerationRate="fast"
        onScrollBeginDrag={hold}
        onMomentumScrollEnd={({ nativeEvent }) => {
          if (held) rest(nativeEvent.contentOffset.x)
        }}
        contentContainerStyle={{ paddingHorizontal: MARGIN, gap: GAP }}
      >
        {items.map((banner) => (
          <Pressable
            key={banner.id}
            style={[styles.card, size]}
            disabled={banner.linkType === 'none'}
            onPress={() => onOpen(banner)}
            accessibilityRole="button"
          >
            <Image
              source={(lang === 'en' && banner.imageUrlEn) || banner.imageUrl}
              contentFit="cover"
              style={StyleSheet.absoluteFill}
            />
          </Pressable>
        ))}
        {items.length === 0 &&
          fallback.map((card) => (
            <Pressable
              key={card.key}
              style={[styles.card, styles.textCard, size]}
              onPress={card.onPress}
              accessibilityRole="button"
            >
              <Text style={styles.title}>{card.title}</Text>
              <Text numberOfLines={2} style={styles.sub}>
                {card.sub}
              </Text>
            </Pressable>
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
  card: {
    borderRadius: theme.radius.xl,
    overflow: 'hidden',
    backgroundColor: theme.color.surface2,
  },
  textCard: {
    justifyContent: 'center',
    padding: 22,
    gap: 6,
    backgroundColor: theme.color.primaryTint,
  },
  title: { fontFamily: theme.ff.display, fontSize: 20, color: theme.color.text },
  sub: { fontSize: 14, color: theme.color.muted },
  dots: { flexDirection: 'row', justifyContent: 'center', gap: 6, marginTop: 10 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: theme.color.border },
  dotOn: { width: 16, backgroundColor: theme.color.primary },
})
