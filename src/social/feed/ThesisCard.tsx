/*
 * Renders a post as a feed row, with the author's avatar beside a column of first line, token
 * chip, text, quote and reactions. The card keeps no state of its own: a press on the row calls
 * onOpen, while the avatar, the first line and the chip receive their own handlers. Symbol, text
 * and quote are each left out when the post has none.
 */
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import type { Post } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTheme, useThemedStyles } from '../../ui/theme'
import { FeedAvatar } from '../kit/FeedAvatar'
import { FirstLine } from '../kit/FirstLine'
import { QuoteCard } from '../kit/QuoteCard'
import { makeFeedRowStyles } from './feedRowStyles'
import { SymbolChip } from './SymbolChip'

type Props = {
  post: Post
  onOpen?: () => void
  onAuthor?: () => void
  onToken?: () => void
  onLive?: () => void
  reactions?: ReactNode
}

/** Longer ones are read in full on their own page. */
const MOST_LINES = 10

/** An opinion. */
export function ThesisCard({ post, onOpen, onAuthor, onToken, onLive, reactions }: Props) {
  const t = useT()
  const { color } = useTheme()
  const styles = useThemedStyles(makeFeedRowStyles)
  // The `!!` turns an empty symbol or text into false, which renders nothing. A bare string would
  // end up directly in a View, and React Native expects strings inside a Text.
  return (
    <Pressable onPress={onOpen} style={styles.row}>
      <FeedAvatar author={post.author} onPress={onAuthor} onLive={onLive} />
      <View style={styles.column}>
        <FirstLine
          author={post.author}
          onAuthor={onAuthor}
          tag={t('观点')}
          tagColor={color.blueInk}
          time={post.createdAt}
          hasPacket={!!post.redpacketId}
        />
        {!!post.symbol && (
          <SymbolChip
            symbol={post.symbol}
            chain={post.chain}
            contract={post.contract}
            onPress={onToken}
          />
        )}
        {!!post.text && (
          <Text numberOfLines={MOST_LINES} style={styles.text}>
            {post.text}
          </Text>
        )}
        {post.quote && <QuoteCard quote={post.quote} />}
        {reactions}
      </View>
    </Pressable>
  )
}
