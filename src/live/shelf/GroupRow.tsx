/*
 * Draws a chat as a pressable row with its avatar and name. The role and the slots at both ends
 * let it serve as a checkbox or as a plain button.
 */
import type { ReactNode } from 'react'
import { Pressable, type Role, StyleSheet } from 'react-native'
import { chatName } from '../../chat/people/share/chatName'
import { ChatAvatar } from '../../chat/room/ChatAvatar'
import type { Conversation } from '../../chat/store/records'
import { useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { color, ff, inRow } from '../../ui/theme'

type Props = {
  group: Conversation
  onPress: () => void
  role?: Role
  /**
   * Meant for the checkbox role; when left out, no checked state is announced.
   */
  isChosen?: boolean
  before?: ReactNode
  after?: ReactNode
}

/** A selectable group or direct chat. */
export function GroupRow({ group, onPress, role = 'button', isChosen, before, after }: Props) {
  const t = useT()
  // A direct chat without a known `peer` still passes an empty `person`, since undefined is what
  // marks a group.
  const { type, avatarUrl, peer } = group
  return (
    <Pressable role={role} aria-checked={isChosen} onPress={onPress} style={styles.row}>
      {before}
      <ChatAvatar url={avatarUrl} person={type === 'group' ? undefined : (peer ?? {})} size={38} />
      <OneLine style={styles.title}>{t(chatName(group))}</OneLine>
      {after}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 12, minHeight: 54 },
  title: { flex: 1, fontFamily: ff.bodySemi, fontSize: 15, color: color.text },
})
