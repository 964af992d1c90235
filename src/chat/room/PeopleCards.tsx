/*
 * Draws the cards for a contact or a group that was shared as a message. Both build on the same
 * frame, head and foot, and pass the tap handlers on to the frame. The payload is partial, so each
 * missing field has a fallback or leaves its part of the card out.
 */
import { StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { personName } from '../people/people'
import type { ContactBody, GroupBody } from '../store/records'
import { CardFoot, CardFrame, CardHead, type CardTaps, cardColors } from './CardFrame'
import { ChatAvatar } from './ChatAvatar'
import { GroupGlyph, PersonGlyph } from './glyphs'
import { membersText } from './membersText'

/**
 * Unlike a group card, a contact card takes isMine and passes it to the frame, head and foot, so
 * its look can depend on who sent it.
 */
type ContactProps = CardTaps & { payload: Partial<ContactBody>; isMine: boolean }

/** A shared contact. */
export function ContactCard({ payload, isMine, ...taps }: ContactProps) {
  const t = useT()
  const { displayName, handle, avatarUrl, userId } = payload
  const name = personName({ displayName, handle: handle ?? undefined })
  return (
    <CardFrame isMine={isMine} {...taps}>
      <CardHead
        isMine={isMine}
        face={<PersonAvatar person={{ userId, avatarUrl }} size={42} />}
        title={name || t('用户')}
        about={handle && `@${handle}`}
      />
      <CardFoot
        isMine={isMine}
        glyph={<PersonGlyph color={cardColors(isMine).muted} />}
        label={t('个人名片')}
      />
    </CardFrame>
  )
}

type GroupProps = CardTaps & { payload: Partial<GroupBody> }

/** A shared group. */
export function GroupCard({ payload, ...taps }: GroupProps) {
  const t = useT()
  // An empty or missing intro leaves out the text block completely, so its bottom margin does not
  // remain as a gap.
  const { title, avatarUrl, memberCount, intro } = payload
  return (
    <CardFrame {...taps}>
      <CardHead
        face={<ChatAvatar url={avatarUrl} size={42} />}
        title={title || t('社群')}
        about={membersText(t, memberCount)}
      />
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
  intro: { ...S.small, lineHeight: 17, marginHorizontal: 12, marginBottom: 10 },
  action: { fontSize: 12, fontWeight: '700', color: color.blueInk },
})
