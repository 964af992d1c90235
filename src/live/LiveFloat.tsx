import { useMemo, useRef } from 'react'
import { Animated, PanResponder, Pressable, View } from 'react-native'
import type { LiveRoomInfo } from '../api/live'
import { Icon } from '../ui/Icon'
import { Text } from '../ui/Text'
import { type Palette, theme } from '../ui/theme'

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
  const place = useRef(new Animated.ValueXY()).current
  const drag = useMemo(
    () =>
      PanResponder.create({
        // A few points of travel tell a drag from a tap.
        onMoveShouldSetPanResponder: (_, { dx, dy }) => Math.abs(dx) + Math.abs(dy) > 6,
        onPanResponderGrant: () => place.extractOffset(),
        onPanResponderMove: Animated.event([null, { dx: place.x, dy: place.y }], {
          useNativeDriver: false,
        }),
        onPanResponderRelease: () => place.flattenOffset(),
      }),
    [place],
  )

  return (
    <Animated.View
      {...drag.panHandlers}
      style={{
        position: 'absolute',
        end: 12,
        bottom: theme.tabBarH + 28,
        width: 220,
        height: 52,
        borderRadius: 26,
        flexDirection: 'row',
        alignItems: 'center',
        paddingStart: 18,
        paddingEnd: 8,
        gap: 8,
        backgroundColor: c.surface,
        borderWidth: 1,
        borderColor: c.border,
        transform: place.getTranslateTransform(),
      }}
    >
      <Pressable style={{ flex: 1 }} onPress={onOpen} accessibilityRole="button">
        <Text numberOfLines={1} style={{ fontFamily: theme.ff.bodySemi, color: c.text }}>
          {room.title}
        </Text>
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 4 }}>
          <Icon name="user" size={11} color={c.muted} />
          <Text style={{ fontSize: 11, color: c.muted }}>{online}</Text>
        </View>
      </Pressable>
      <Pressable
        onPress={onExit}
        hitSlop={8}
        accessibilityRole="button"
        accessibilityLabel={t('关闭')}
        style={{ width: 36, height: 36, alignItems: 'center', justifyContent: 'center' }}
      >
        <Icon name="close" size={16} color={c.muted} />
      </Pressable>
    </Animated.View>
  )
}
