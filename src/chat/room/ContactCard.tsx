/*
 * Draws a recommended person as a chat card with an avatar, up to two lines of names and a
 * labelled foot. Presses go straight to the frame, so the card keeps no state and the caller
 * decides what a tap does.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import type { ContactBody } from '../store/records'
import { CardFoot, CardFrame, type CardTaps, useCardColors } from './CardFrame'
import { PersonGlyph } from './glyphs'

type Props = CardTaps & { payload: Partial<ContactBody>; mine: boolean }

/** A person that somebody recommends. */
export function ContactCard({ payload, mine, onPress, onLongPress }: Props) {
  const t = useT()
  const colors = useCardColors(mine)
  const { displayName, handle } = payload

  return (
    <CardFrame mine={mine} onPress={onPress} onLongPress={onLongPress}>
      <View style={styles.row}>
        <PersonAvatar person={payload} size={42} />
        <View style={styles.names}>
          <OneLine style={[styles.name, { color: colors.text }]}>
            {displayName || (handle ? `@${handle}` : t('用户'))}
          </OneLine>
          {!!handle && (
            <OneLine style={[styles.handle, { color: colors.muted }]}>{`@${handle}`}</OneLine>
          )}
        </View>
      </View>
      <CardFoot mine={mine} glyph={<PersonGlyph color={colors.muted} />} label={t('个人名片')} />
    </CardFrame>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 10, padding: 12 },
  names: { flex: 1 },
  name: { fontSize: 15, fontWeight: '700' },
  handle: { fontSize: 12, marginTop: 2 },
})
