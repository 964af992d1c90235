import { useMemo, useState } from 'react'
import {
  Animated,
  type GestureResponderEvent,
  PanResponder,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { LiveRoomInfo } from '../api/live'
import { useT } from '../i18n/i18n'
import { isRTL } from '../platform/layoutDirection'
import { OneLine, Text } from '../ui/Text'
import { Touch } from '../ui/Touch'
import { color, disc, ff, inRow } from '../ui/theme'
import { type Area, clampOffset, type Offset, offsetFromTop, PILL } from './pillPlace'
import { LiveAvatar } from './ui/LiveAvatar'
import { LiveGlyph } from './ui/LiveGlyph'
import { useLive } from './useLive'

/** The furthest position towards the end of a line: right, or left in right-to-left languages. */
const END = isRTL() ? Number.NEGATIVE_INFINITY : Number.POSITIVE_INFINITY

type Props = {
  room: LiveRoomInfo
  online: number
  place: PillPlace
  onOpen: () => void
  onExit: () => void
}

/** A floating pill for the current room, shown on all other screens. */
export function LiveFloat({ room, online, place, onOpen, onExit }: Props) {
  const t = useT()
  const { offset, handlers } = useDrag(place)
  const isSharing = useLive(({ myScreen }) => !!myScreen)
  // Reminds users that the room can still hear them.
  const isHeard = useLive(({ micState }) => micState === 'on')
  const stopSharing = () => void useLive.getState().stopScreenShare(null)
  return (
    <Animated.View
      {...handlers}
      testID="live-pill"
      style={[
        styles.pill,
        {
          backgroundColor: isSharing ? SHARING : color.surface,
          borderColor: isSharing ? SHARING : color.border,
          transform: offset.getTranslateTransform(),
        },
      ]}
    >
      <Touch onPress={onOpen} style={styles.body}>
        {isHeard ? (
          <LiveGlyph name="mic" size={16} color={isSharing ? '#fff' : LIVE} />
        ) : (
          <View style={[styles.dot, isSharing && { backgroundColor: '#fff' }]} />
        )}
        {!isSharing && <LiveAvatar userId={room.hostUserId} uri={room.coverUrl} size={28} />}
        <View style={{ flex: 1 }}>
          {isSharing ? (
            <Text numberOfLines={2} style={[styles.title, { color: '#fff' }]}>
              {t('你正在分享屏幕')}
            </Text>
          ) : (
            <>
              <OneLine style={[styles.title, { color: color.text }]}>
                {room.title || t('直播')}
              </OneLine>
              <OneLine style={{ fontSize: 11, color: color.muted }}>
                {`${online} ${t('在线')} · ${t('直播中')}`}
              </OneLine>
            </>
          )}
        </View>
      </Touch>
      {isSharing ? (
        <Touch hitSlop={10} onPress={stopSharing} style={styles.stop}>
          <Text style={styles.stopText}>{t('停止')}</Text>
        </Touch>
      ) : (
        <Touch
          aria-label={t('关闭')}
          hitSlop={10}
          onPress={onExit}
          style={[styles.close, { backgroundColor: color.surface2 }]}
        >
          <LiveGlyph name="close" size={14} color={color.muted} />
        </Touch>
      )}
    </Animated.View>
  )
}

/** The initial position, which covers no main button. */
const firstPlaces = {
  tab: () => ({ x: 0, y: 0 }),
  /** Above the keys of a swap, and beside the form of an order. */
  trade: () => ({ x: END, y: -290 }),
  /** Just above a button at the bottom. Everything else under the pill can be scrolled. */
  screen: () => ({ x: 0, y: 18 }),
  /**
   * Below the header and the group's other live rooms, because the input field is at the bottom.
   */
  overField: (area: Area) => ({ x: END, y: offsetFromTop(106, area) }),
}

export type PillPlace = keyof typeof firstPlaces

/** The last position to which the user has dragged the pill. */
const lastPlaces: { [kind in PillPlace]?: Offset } = {}

const positionOf = (kind: PillPlace, area: Area) =>
  clampOffset(lastPlaces[kind] ?? firstPlaces[kind](area), area)

function useDrag(kind: PillPlace) {
  const window = useWindowDimensions()
  const { top, bottom } = useSafeAreaInsets()
  const { width } = window
  const height = window.height - top - bottom
  const [offset] = useState(() => new Animated.ValueXY(positionOf(kind, { width, height })))
  const handlers = useMemo(() => {
    let start = { x: 0, y: 0 }
    // Measures from the first touch, because the gesture is recognised only after some movement.
    const moveTo = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
      const { x, y } = positionOf(kind, { width, height })
      const target = { x: x + pageX - start.x, y: y + pageY - start.y }
      const position = clampOffset(target, { width, height })
      offset.setValue(position)
      return position
    }
    return PanResponder.create({
      onStartShouldSetPanResponderCapture: ({ nativeEvent: { pageX, pageY } }) => {
        start = { x: pageX, y: pageY }
        return false
      },
      // Small movements are still a tap on one of the buttons.
      onMoveShouldSetPanResponder: (_, { dx, dy }) => Math.abs(dx) > 4 || Math.abs(dy) > 4,
      onPanResponderTerminationRequest: () => false,
      onPanResponderMove: (event) => void moveTo(event),
      onPanResponderRelease: (event) => {
        lastPlaces[kind] = moveTo(event)
      },
      onPanResponderTerminate: () => offset.setValue(positionOf(kind, { width, height })),
    }).panHandlers
  }, [offset, kind, width, height])
  return { offset, handlers }
}

/** The same color as the bar in the room while the user shares the screen. */
const SHARING = '#C81E3A'
const LIVE = '#EF4444'

const styles = StyleSheet.create({
  pill: {
    position: 'absolute',
    alignSelf: 'center',
    zIndex: 999,
    ...PILL,
    ...inRow,
    gap: 8,
    paddingStart: 14,
    paddingEnd: 10,
    borderRadius: PILL.height / 2,
    borderWidth: 1,
    boxShadow: '0 6px 18px rgba(13,21,38,0.18)',
  },
  body: { ...inRow, flex: 1, gap: 8, height: '100%' },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: LIVE },
  title: { fontFamily: ff.bodySemi, fontSize: 13 },
  stop: {
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 999,
    backgroundColor: 'rgba(255,255,255,0.24)',
  },
  stopText: { fontFamily: ff.bodySemi, fontSize: 12, color: '#fff' },
  close: disc(26),
})
