import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import type { ContactBody } from '../store/records'
import { CardFoot, CardFrame, type CardTaps, useCardColors } from './CardFrame'
import { PersonGlyph } from './glyphs'

type Props = CardTaps & { payload: Partial<ContactBody>; mine: boolean }

/** A person that somebody recommends. */
export function ContactCard({ payload, mine, onPress, onLongPress }: Props) {
  const t = useT()
  const { color } = useTheme()
  const colors = useCardColors(mine)
  const { displayName, handle, avatarUrl } = payload
  const [initial = '?'] = displayName || handle || '?'

  return (
    <CardFrame mine={mine} onPress={onPress} onLongPress={onLongPress}>
      <View style={styles.row}>
        {avatarUrl ? (
          <Image source={{ uri: avatarUrl }} style={styles.tile} alt="" />
        ) : (
          <View
            style={[
              styles.tile,
              { backgroundColor: mine ? 'rgba(255,255,255,0.2)' : color.primaryTint },
            ]}
          >
            <Text style={[styles.letter, { color: mine ? color.onPrimary : color.primary }]}>
              {initial.toUpperCase()}
            </Text>
          </View>
        )}
        <View style={styles.names}>
          <Text numberOfLines={1} style={[styles.name, { color: colors.text }]}>
            {displayName || (handle ? `@${handle}` : t('用户'))}
          </Text>
          {!!handle && (
            <Text numberOfLines={1} style={[styles.handle, { color: colors.muted }]}>
              {`@${handle}`}
            </Text>
          )}
        </View>
      </View>
      <CardFoot mine={mine} glyph={<PersonGlyph color={colors.muted} />} label={t('个人名片')} />
    </CardFrame>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12 },
  tile: { width: 42, height: 42, borderRadius: 9, alignItems: 'center', justifyContent: 'center' },
  letter: { fontSize: 18, fontWeight: '700' },
  names: { flex: 1 },
  name: { fontSize: 15, fontWeight: '700' },
  handle: { fontSize: 12, marginTop: 2 },
})
