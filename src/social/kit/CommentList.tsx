/*
 * Renders the comments of a post or signal in the order given, under a heading with their number,
 * or a short notice when there are none. CommentList compares each commenter's id with authorId,
 * and Comment uses the result to tag the author's own replies. Each row shows avatar, name, marks,
 * age and text.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { SocialComment } from '../../api/social'
import { timeAgo } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Heading, OneLine, Text } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { Tag, VerifiedMark } from './marks'
import { aboutPerson, nameOf } from './nameOf'

type Props = {
  comments: readonly SocialComment[]
  /** The author of the post or signal. */
  authorId?: number
}

export function CommentList({ comments, authorId }: Props) {
  const t = useT()
  // The count is tested with `> 0`, because a bare `comments.length &&` would render the 0 itself.
  return (
    <View style={{ paddingHorizontal: 16 }}>
      <Heading style={styles.heading}>
        {t('评论')}
        {comments.length > 0 && ` (${comments.length})`}
      </Heading>
      {comments.length === 0 && <Text style={[S.emptyText, styles.empty]}>{t('还没有评论')}</Text>}
      {comments.map((comment) => (
        <Comment key={comment.id} comment={comment} isAuthor={comment.userId === authorId} />
      ))}
    </View>
  )
}

/**
 * The avatar and the name block open the same profile. The avatar is hidden from assistive
 * technology, so a screen reader meets a single link for each person.
 */
function Comment({ comment, isAuthor }: { comment: SocialComment; isAuthor: boolean }) {
  const t = useT()
  const { push } = useStack()
  // When this hook yields a new time, the row renders again and its age is worked out afresh.
  const now = useNow()
  const { handle, createdAt, text } = comment
  // Without a handle there is no profile to open. This is the case for the pending comment that
  // useDiscussion adds, whose handle is empty, so its row can't be pressed until the reloaded one
  // replaces it.
  const onPerson = handle ? () => push('Profile', { handle }) : undefined
  return (
    <View style={styles.row}>
      <Pressable aria-hidden disabled={!onPerson} hitSlop={8} onPress={onPerson}>
        <PersonAvatar person={comment} size={30} />
      </Pressable>
      <View style={{ flex: 1 }}>
        <Pressable role={onPerson && 'link'} disabled={!onPerson} onPress={onPerson}>
          <View style={styles.nameLine}>
            <OneLine style={styles.name}>{nameOf(comment)}</OneLine>
            {comment.verified && <VerifiedMark size={13} />}
            {isAuthor && <Tag text={t('作者')} color={color.blueInk} />}
          </View>
          <OneLine style={S.small}>{aboutPerson(comment, timeAgo(createdAt, now))}</OneLine>
        </Pressable>
        <Text style={styles.text}>{text}</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  heading: { ...S.heading, marginVertical: 12 },
  empty: { paddingVertical: 24 },
  row: { flexDirection: 'row', gap: 10, paddingVertical: 10 },
  nameLine: { ...inRow, gap: 4 },
  name: { flexShrink: 1, fontSize: 13, fontWeight: '600', color: color.text },
  text: { marginTop: 3, fontSize: 14, lineHeight: 20, color: color.text },
})
