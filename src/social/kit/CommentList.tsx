import { StyleSheet, View } from 'react-native'
import type { SocialComment } from '../../api/social'
import { timeAgo } from '../../format/times'
import { type LangCode, useT } from '../../i18n/i18n'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { type Palette, S, useThemedStyles } from '../../ui/theme'
import { nameOf } from './nameOf'
import { VerifiedMark } from './VerifiedMark'

type Props = { comments: readonly SocialComment[]; lang: LangCode }

export function CommentList({ comments, lang }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  return (
    <View>
      <Text role="heading" style={styles.heading}>
        {t('评论')}
        {comments.length > 0 && ` (${comments.length})`}
      </Text>
      {comments.length === 0 && <Text style={[S.emptyText, styles.empty]}>{t('还没有评论')}</Text>}
      {comments.map((comment) => (
        <View key={comment.id} style={styles.row}>
          <PersonAvatar person={comment} size={30} />
          <View style={{ flex: 1 }}>
            <View style={styles.nameLine}>
              <Text numberOfLines={1} style={styles.name}>
                {nameOf(comment)}
              </Text>
              {comment.verified && <VerifiedMark size={13} />}
              <Text style={styles.time}>· {timeAgo(comment.createdAt, lang)}</Text>
            </View>
            <Text style={styles.text}>{comment.text}</Text>
          </View>
        </View>
      ))}
    </View>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    heading: { fontSize: 15, fontWeight: '700', color: color.text, marginVertical: 12 },
    empty: { paddingVertical: 24 },
    row: { flexDirection: 'row', gap: 10, paddingVertical: 10 },
    nameLine: { flexDirection: 'row', alignItems: 'center', gap: 4 },
    name: { flexShrink: 1, fontSize: 13, fontWeight: '600', color: color.text },
    time: { fontSize: 12, color: color.muted },
    text: { marginTop: 3, fontSize: 14, lineHeight: 20, color: color.text },
  })
