import { useMemo, useRef } from 'react'
import {
  Animated,
  PanResponder,
  Pressable,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import type { LiveRoomInfo } from '../api/live'
import { Text } from '../ui/Text'
import { type Palette, theme } from '../ui/theme'
import { PILL, reachablePlace } from './pillPlace'
import { LiveAvatar } from './ui/LiveAvatar'
import { LiveGlyph } from './ui/LiveGlyph'

type Props = {
  room: LiveRoomInfo
  online: number
  c: Palette
  t: (text: string) => string
  onOpen: () => void
  onExit: () => void
}

/** The pill of a room that goes on while its listener looks at something else. */
export function LiveFloat({ room, online, c, t, onOpen, onExit }: Props) {
  const { offset, handlers } = useDrag()
  return (
    <Animated.View
      {...handlers}
      testID="live-pill"
      style={[
        styles.pill,
        {
          backgroundColor: c.surface,
          borderColor: c.border,
          transform: offset.getTranslateTransform(),
        },
      ]}
    >
      <Pressable role="button" onPress={onOpen} style={styles.body}>
        <View style={styles.dot} />
        <LiveAvatar userId={room.hostUserId} uri={room.coverUrl} size={28} />
        <View style={{ flex: 1 }}>
          <Text numberOfLines={1} style={[styles.title, { color: c.text }]}>
            {room.title || t('直播')}
          </Text>
          <Text numberOfLines={1} style={{ fontSize: 11, color: c.muted }}>
            {`${online} ${t('在线')} · ${t('直播中')}`}
          </Text>
        </View>
      </Pressable>
      <Pressable
        role="button"
        aria-label={t('关闭')}
        hitSlop={10}
        onPress={onExit}
        style={[styles.close, { backgroundColor: c.surface2 }]}
      >
        <LiveGlyph name="close" size={14} color={c.muted} />
      </Pressable>
    </Animated.View>
  )
}

/** It rests where it was let go. */
function useDrag() {
  const { width, height } = useWindowDimensions()
  const offset = useRef(new Animated.ValueXY()).current
  const resting = useRef({ x: 0, y: 0 })
  const handlers = useMemo(() => {
    const follow = ({ dx, dy }: { dx: number; dy: number }) => {
      const { x, y } = resting.current
      const place = reachablePlace({ x: x + dx, y: y + dy }, { width, height })
      offset.setValue(place)
      return place
    }
    return PanResponder.create({
      // A finger that taps trembles a little. Beyond that the buttons lose the touch.
      onMoveShouldSetPanResponder: (_, { dx, dy }) => Math.abs(dx) > 4 || Math.abs(dy) > 4,
      onPanResponderTerminationRequest: () => false,
      onPanResponderMove: (_, gesture) => void follow(gesture),
      onPanResponderRelease: (_, gesture) => {
        resting.current = follow(gesture)
      },
      onPanResponderTerminate: () => offset.setValue(resting.current),
    }).panHandlers
  }, [offset, width, height])
  return { offset, handlers }
}

const styles = StyleSheet.create({
  pill: {
    position: 'absolute',
    alignSelf: 'center',
    zIndex: 999,
    ...PILL,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingStart: 14,
    paddingEnd: 10,
    borderRadius: PILL.height / 2,
    borderWidth: 1,
    boxShadow: '0 6px 18px rgba(13,21,38,0.18)',
  },
  body: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 8, height: '100%' },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#EF4444' },
  title: { fontFamily: theme.ff.bodySemi, fontSize: 13 },
  close: {
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 13,
  },
})
