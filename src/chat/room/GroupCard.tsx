import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import type { GroupBody } from '../store/records'
import { CardFoot, CardFrame, type CardTaps } from './CardFrame'
import { GroupGlyph } from './glyphs'
import { membersText } from './membersText'

type Props = CardTaps & { payload: Partial<GroupBody> }

/** An invitation into a group. */
export function GroupCard({ payload, onPress, onLongPress }: Props) {
  const t = useT()
  const { color } = useTheme()
  const { avatarUrl, memberCount, intro } = payload
  const title = payload.title || t('社群')
  const [initial = ''] = title

  return (
    <CardFrame onPress={onPress} onLongPress={onLongPress}>
      <View style={styles.row}>
        {avatarUrl ? (
          <Image source={{ uri: avatarUrl }} style={styles.tile} alt="" />
        ) : (
          <View style={[styles.tile, { backgroundColor: color.primaryTint }]}>
            <Text style={{ color: color.primary, fontSize: 18, fontWeight: '700' }}>
              {initial.toUpperCase()}
            </Text>
          </View>
        )}
        <View style={{ flex: 1 }}>
          <Text numberOfLines={1} style={[styles.title, { color: color.text }]}>
            {title}
          </Text>
          <Text numberOfLines={1} style={[styles.members, { color: color.muted }]}>
            {membersText(t, memberCount)}
          </Text>
        </View>
      </View>
      {!!intro && (
        <Text numberOfLines={2} style={[styles.intro, { color: color.muted }]}>
          {intro}
        </Text>
      )}
      <CardFoot
        glyph={<GroupGlyph color={color.muted} />}
        label={t('社群')}
        action={<Text style={[styles.action, { color: color.primary }]}>{t('查看并加入')}</Text>}
      />
    </CardFrame>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12, paddingBottom: 10 },
  tile: { width: 42, height: 42, borderRadius: 9, alignItems: 'center', justifyContent: 'center' },
  title: { fontSize: 15, fontWeight: '700' },
  members: { fontSize: 12, marginTop: 2 },
  intro: { fontSize: 12, lineHeight: 17, paddingHorizontal: 12, paddingBottom: 10 },
  action: { fontSize: 12, fontWeight: '700' },
})
