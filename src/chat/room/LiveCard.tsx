/*
 * Draws an invitation to a live room: a cover with state tag and title, a host line with the call
 * to action, and a foot. Whether the room has ended comes from the caller and not from the
 * payload. That one flag switches the tag, its dot, and the wording and colour of the action
 * together. The frame gets the same callbacks in both states, so an ended room can still be
 * pressed.
 */
import { Image } from 'expo-image'
import { LinearGradient } from 'expo-linear-gradient'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine, Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import type { LiveBody } from '../store/records'
import { CardFoot, CardFrame, type CardTaps } from './CardFrame'
import { MicGlyph } from './glyphs'

type Props = CardTaps & { payload: Partial<LiveBody>; ended: boolean }

/** An invitation into a live room. */
export function LiveCard({ payload, ended, onPress, onLongPress }: Props) {
  const t = useT()
  // Each of these can be missing. No coverUrl gives the blue gradient, no title leaves only the
  // tag on the cover, and no hostName shows 主播.
  const { title, coverUrl, hostUserId, hostName, hostAvatar } = payload

  return (
    <CardFrame onPress={onPress} onLongPress={onLongPress}>
      <View style={styles.cover}>
        {coverUrl ? (
          <Image source={{ uri: coverUrl }} style={StyleSheet.absoluteFill} alt="" />
        ) : (
          <LinearGradient
            colors={['#2A6FE0', '#0B2E66']}
            start={{ x: 0, y: 0 }}
            end={{ x: 1, y: 1 }}
            style={StyleSheet.absoluteFill}
          />
        )}
        <View style={[StyleSheet.absoluteFill, styles.veil]} />
        <View style={[styles.tag, { backgroundColor: ended ? 'rgba(0,0,0,0.45)' : color.redInk }]}>
          {!ended && <View style={styles.dot} />}
          <Text style={styles.tagText}>{t(ended ? '已结束' : '直播中')}</Text>
        </View>
        {!!title && (
          <Text numberOfLines={2} style={styles.title}>
            {title}
          </Text>
        )}
      </View>
      <View style={styles.host}>
        <PersonAvatar person={{ userId: hostUserId, avatarUrl: hostAvatar }} size={24} />
        <OneLine style={styles.hostName}>{hostName || t('主播')}</OneLine>
        <Text style={[styles.action, { color: ended ? color.muted : color.blueInk }]}>
          {t(ended ? '查看' : '进入直播间')}
        </Text>
      </View>
      <CardFoot glyph={<MicGlyph color={color.muted} />} label={t('直播')} />
    </CardFrame>
  )
}

/**
 * The veil is rendered after the cover but before the tag and title, so it darkens the picture and
 * not the words; white text stays readable on a bright cover. The tag is placed with start, which
 * follows the reading direction.
 */
const styles = StyleSheet.create({
  cover: { height: 112, padding: 10, justifyContent: 'flex-end' },
  veil: { backgroundColor: 'rgba(4,14,32,0.32)' },
  tag: {
    ...inRow,
    position: 'absolute',
    top: 10,
    start: 10,
    gap: 5,
    borderRadius: 8,
    paddingHorizontal: 7,
    paddingVertical: 3,
  },
  dot: { width: 5, height: 5, borderRadius: 3, backgroundColor: '#fff' },
  tagText: { color: '#fff', fontSize: 11, fontWeight: '700' },
  title: { color: '#fff', fontSize: 15, lineHeight: 20, fontWeight: '700' },
  host: { ...inRow, gap: 7, padding: 12, paddingVertical: 9 },
  hostName: { flex: 1, fontSize: 13, color: color.text },
  action: { fontSize: 12, fontWeight: '700' },
})
