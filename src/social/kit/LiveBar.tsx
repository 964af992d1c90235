/*
 * Draws a bar that leads into a live room: a tap builds the room's web address from `webHost` and
 * `code` and gives it to `routeZelvLink`. Once `ended` is set, the bar stays in place but turns
 * grey, changes its text and takes no more taps.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { routeZelvLink } from '../../links/smartLinks'
import { webHost } from '../../platform/settings'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import { LIVE_RED } from './FeedAvatar'

/** The way from a post into its live room. */
export function LiveBar({ code, ended = false }: { code: string; ended?: boolean }) {
  const t = useT()
  const { color } = useTheme()
  // Used for the dot and the text. The background appends `1A` to the same red, an alpha of 26/255
  // or about 10%, which works only while `LIVE_RED` has six digits.
  const ink = ended ? color.muted : LIVE_RED
  return (
    <Pressable
      role="button"
      disabled={ended}
      onPress={() => routeZelvLink(`${webHost}/live/${code}`)}
      style={[styles.bar, { backgroundColor: ended ? color.surface2 : `${LIVE_RED}1A` }]}
    >
      <View style={[styles.dot, { backgroundColor: ink }]} />
      <Text style={{ fontSize: 13, fontWeight: '600', color: ink }}>
        {t(ended ? '直播已结束' : '正在直播 · 点击进入')}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8, padding: 12, borderRadius: 10 },
  dot: { width: 8, height: 8, borderRadius: 4 },
})
