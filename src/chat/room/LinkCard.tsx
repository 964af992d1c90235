/*
 * Draws a card below a message for a product link, from what useLinkPreview returns. Until there
 * is a preview it renders nothing, so the message text stands alone. The link's kind picks the
 * face and the foot label, and a tap routes the link's own url instead of calling the room.
 */
import { StyleSheet, View } from 'react-native'
import { type TranslateArgs, useT } from '../../i18n/i18n'
import type { ProductLink } from '../../links/productLinks'
import { routeZelvLink } from '../../links/smartLinks'
import { color, disc } from '../../ui/theme'
import { CardFoot, CardFrame, CardHead, type CardTaps, cardColors } from './CardFrame'
import { ChatAvatar } from './ChatAvatar'
import { useLinkPreview } from './linkPreview'

/**
 * Each entry holds the arguments of one t call and is spread into it. The Record type makes a new
 * link kind a compile error until it has a label.
 */
const LABELS: Record<ProductLink['kind'], TranslateArgs> = {
  live: ['直播间', '直播间卡片'],
  group: ['群聊邀请'],
  user: ['个人名片'],
}

type Props = Pick<CardTaps, 'onLongPress'> & { link: ProductLink; isMine: boolean }

/** The preview of a link in a message, shown after it has loaded. */
export function LinkCard({ link, isMine, onLongPress }: Props) {
  const t = useT()
  const preview = useLinkPreview(link)
  if (!preview) return null

  // A truthy live puts 直播中 before the sub text, turns the dot red and, on another person's card,
  // sets red ink.
  const { title, sub, live, avatarUrl } = preview
  return (
    <View style={styles.place}>
      <CardFrame isMine={isMine} onPress={() => routeZelvLink(link.url)} onLongPress={onLongPress}>
        <CardHead
          isMine={isMine}
          face={
            link.kind === 'live' ? (
              <View style={[styles.tile, { backgroundColor: cardColors(isMine).divider }]}>
                <View style={[styles.dot, { backgroundColor: live ? color.red : color.faint }]} />
              </View>
            ) : (
              <ChatAvatar url={avatarUrl} size={40} person={preview.person} />
            )
          }
          title={title}
          about={live ? `${t('直播中')} · ${sub}` : sub}
          ink={live && !isMine ? color.redInk : undefined}
        />
        <CardFoot isMine={isMine} label={t(...LABELS[link.kind])} />
      </CardFrame>
    </View>
  )
}

const styles = StyleSheet.create({
  place: { marginTop: 8 },
  tile: disc(40),
  dot: { width: 10, height: 10, borderRadius: 5 },
})
