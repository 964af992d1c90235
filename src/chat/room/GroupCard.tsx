/*
 * Draws a group invitation as a card with avatar, title, member count, an optional intro and a
 * foot that asks the reader to view and join. Joining is not done here: the frame passes presses
 * on to the caller's callbacks.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import type { GroupBody } from '../store/records'
import { CardFoot, CardFrame, type CardTaps } from './CardFrame'
import { ChatAvatar } from './ChatAvatar'
import { GroupGlyph } from './glyphs'
import { membersText } from './membersText'

type Props = CardTaps & { payload: Partial<GroupBody> }

/** An invitation into a group. */
export function GroupCard({ payload, onPress, onLongPress }: Props) {
  const t = useT()
  // The payload is partial. Without a title the card reads 社群, and without an intro that block is
  // dropped together with its padding. memberCount goes to membersText even when it is undefined.
  const { title, avatarUrl, memberCount, intro } = payload

  return (
    <CardFrame onPress={onPress} onLongPress={onLongPress}>
      <View style={styles.row}>
        <ChatAvatar url={avatarUrl} size={42} />
        <View style={{ flex: 1 }}>
          <OneLine style={styles.title}>{title || t('社群')}</OneLine>
          <OneLine style={styles.members}>{membersText(t, memberCount)}</OneLine>
        </View>
      </View>
      {!!intro && (
        <Text numberOfLines={2} style={styles.intro}>
          {intro}
        </Text>
      )}
      <CardFoot
        glyph={<GroupGlyph color={color.muted} />}
        label={t('社群')}
        action={<Text style={styles.action}>{t('查看并加入')}</Text>}
      />
    </CardFrame>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 10, padding: 12, paddingBottom: 10 },
  title: { fontSize: 15, fontWeight: '700', color: color.text },
  members: { fontSize: 12, marginTop: 2, color: color.muted },
  intro: {
    fontSize: 12,
    lineHeight: 17,
    paddingHorizontal: 12,
    paddingBottom: 10,
    color: color.muted,
  },
  action: { fontSize: 12, fontWeight: '700', color: color.blueInk },
})
