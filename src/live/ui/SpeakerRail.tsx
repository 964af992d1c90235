/*
 * Filters the seats by role and draws one column entry for each that is left: the avatar with its
 * badges, the name and the role. The state of the microphone comes from the seat, while the sound
 * itself is reported apart from it, in `speakingUids`.
 */
import { StyleSheet, View } from 'react-native'
import type { LiveSeat } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, disc, ff } from '../../ui/theme'
import { isSpeakingRole } from '../store/records'
import { LiveAvatar } from './LiveAvatar'
import { LiveGlyph } from './LiveGlyph'
import { seatName } from './names'

type Props = {
  /**
   * May be missing, which gives an empty column. The order is kept, and the user ids must differ,
   * since they are the keys.
   */
  seats?: LiveSeat[]
  myId: number | null
  speakingUids: number[]
  /**
   * Without it the seats are shown but have no press handler.
   */
  onPressSeat?: (seat: LiveSeat) => void
}

/**
 * Source texts, translated by `t` when a seat is drawn. The entry for listeners is empty.
 */
const ROLE_TEXTS = { host: '房主', cohost: '联合主持', speaker: '发言', listener: '' }

/** A column with the speakers. */
export function SpeakerRail({ seats = [], myId, speakingUids, onPressSeat }: Props) {
  const t = useT()
  return (
    // Taps beside the seats reach the view behind.
    <View style={styles.rail}>
      {seats
        .filter((seat) => isSpeakingRole(seat?.role))
        .map((seat) => {
          // Any state but `on` gets the crossed microphone, in red for `muted` and grey otherwise.
          // The ring needs both this and the id in `speakingUids`, so an id that is still listed
          // draws no ring around a closed microphone.
          const isOn = seat.micState === 'on'
          const name = seatName(seat, myId, t)
          return (
            <Touch
              key={seat.userId}
              testID={`seat-${seat.userId}`}
              onPress={onPressSeat && (() => onPressSeat(seat))}
              style={styles.seat}
            >
              <View>
                <LiveAvatar
                  userId={seat.userId}
                  uri={seat.avatar}
                  size={46}
                  ring={color.primary}
                  speaking={isOn && speakingUids.includes(seat.userId)}
                />
                {!isOn && (
                  <View style={[styles.badge, styles.silent]}>
                    <LiveGlyph
                      name="micOff"
                      size={11}
                      color={seat.micState === 'muted' ? '#F87171' : '#D1D5DB'}
                    />
                  </View>
                )}
                {seat.role === 'host' && (
                  <View style={[styles.badge, styles.host]}>
                    <LiveGlyph name="crown" size={11} />
                  </View>
                )}
              </View>
              <OneLine fit={0.85} style={styles.name}>
                {name}
              </OneLine>
              <OneLine style={styles.role}>{t(ROLE_TEXTS[seat.role])}</OneLine>
            </Touch>
          )
        })}
    </View>
  )
}

/**
 * The shadow keeps light text readable on a picture. The width limit holds names within the 58
 * points of a seat.
 */
const onPicture = {
  maxWidth: '100%',
  textAlign: 'center',
  textShadowColor: 'rgba(0,0,0,0.5)',
  textShadowRadius: 3,
} as const

/**
 * The badges use `start` and `end`, so they change sides in a right-to-left layout.
 */
const styles = StyleSheet.create({
  rail: { gap: 12, pointerEvents: 'box-none' },
  seat: { width: 58, alignItems: 'center' },
  badge: { ...disc(18), position: 'absolute' },
  silent: { end: -3, bottom: -3, backgroundColor: 'rgba(17,24,39,0.9)' },
  host: { start: -3, top: -3, backgroundColor: '#F59E0B' },
  name: { ...onPicture, marginTop: 4, fontFamily: ff.bodySemi, fontSize: 11, color: '#fff' },
  role: { ...onPicture, fontSize: 10, color: 'rgba(255,255,255,0.8)' },
})
