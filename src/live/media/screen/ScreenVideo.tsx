/*
 * Draws the received screen on black and lays three copies of a label over it. The watermark is
 * rendered after the video, so it lies on top, and it stays even when there is no picture.
 */
import { StyleSheet, View } from 'react-native'
import { BRAND } from '../../../i18n/brand'
import { useT } from '../../../i18n/i18n'
import { RtcVideo } from '../../../platform/rtc'
import { Text } from '../../../ui/Text'
import { useMyId } from '../../room/useMe'

/** A shared screen with the viewer's name as a watermark. */
export function ScreenVideo({ uid }: { uid: number }) {
  const t = useT()
  return (
    <View style={styles.screen}>
      {uid > 0 && (
        <RtcVideo
          source={{ uid }}
          placeholder={<Text style={styles.missing}>{t('暂时没有画面,请稍候')}</Text>}
          style={StyleSheet.absoluteFill}
        />
      )}
      <Watermark />
    </View>
  )
}

/**
 * `top` also serves as the React key, so each place needs a different one.
 */
const PLACES = [
  { start: '6%', top: '16%' },
  { start: '30%', top: '46%' },
  { start: '52%', top: '76%' },
] as const

function Watermark() {
  const myId = useMyId()
  // The last six characters of the id tell viewers apart: 12345678 gives `#345678`, and a shorter
  // id is kept whole. Without an id the label ends after the dot.
  const label = `${BRAND.name} · ${myId ? `#${String(myId).slice(-6)}` : ''}`
  return (
    <View style={styles.marks}>
      {PLACES.map((place) => (
        <Text key={place.top} style={[styles.mark, place]}>
          {label}
        </Text>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, justifyContent: 'center', backgroundColor: '#000' },
  missing: { padding: 20, textAlign: 'center', fontSize: 13, color: 'rgba(255,255,255,0.7)' },
  marks: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  mark: {
    position: 'absolute',
    fontSize: 12,
    fontWeight: '700',
    // Visible on both light and dark pages.
    color: 'rgba(255,255,255,0.3)',
    textShadowColor: 'rgba(0,0,0,0.35)',
    textShadowRadius: 2,
    transform: [{ rotate: '-24deg' }],
  },
})
