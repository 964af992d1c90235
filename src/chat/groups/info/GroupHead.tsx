/*
 * Draws the top of a group's info page: picture, title and member count. Nothing is stored here; a
 * new picture goes straight out through `patch`, while a tap on the title only calls `onRename`,
 * so the caller has to open an editor.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { GroupDetail } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { Heading, Text } from '../../../ui/Text'
import { color, inRow, S } from '../../../ui/theme'
import { membersText } from '../../room/membersText'
import { GroupPicture } from '../GroupPicture'
import type { Patch } from './useGroupSettings'

type Props = { detail: GroupDetail; mayChange: boolean; patch: Patch; onRename: () => void }

/**
 * `mayChange` gates both edits. Without it the picture gets no `onChange`, and the title loses its
 * button role, its press and its edit icon.
 */
export function GroupHead({ detail, mayChange, patch, onRename }: Props) {
  const t = useT()
  // An empty or missing title falls back to the translated word for a group chat.
  const { title, avatarUrl, memberCount } = detail

  return (
    <View style={styles.head}>
      <GroupPicture
        url={avatarUrl}
        size={72}
        icon="edit"
        onChange={mayChange ? (url) => patch({ avatarUrl: url }) : undefined}
      />
      <Pressable
        role={mayChange ? 'button' : undefined}
        disabled={!mayChange}
        onPress={onRename}
        style={styles.titleRow}
      >
        <Heading numberOfLines={2} style={styles.title}>
          {title || t('群聊')}
        </Heading>
        {mayChange && <Icon name="edit" size={15} color={color.muted} />}
      </Pressable>
      <Text style={S.hint}>{membersText(t, memberCount)}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: 6, paddingTop: 8, paddingBottom: 20 },
  titleRow: { ...inRow, maxWidth: '100%', gap: 6, marginTop: 8 },
  title: {
    flexShrink: 1,
    minWidth: 0,
    textAlign: 'center',
    fontSize: 20,
    fontWeight: '800',
    color: color.text,
  },
})
