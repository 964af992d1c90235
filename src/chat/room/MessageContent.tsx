/*
 * Picks the view for a message's content by its type: picture, video, file, voice, card or text. A
 * case whose body lacks a field it needs breaks out of the switch, and TextContent then shows the
 * raw body. Cards get their press callbacks here, whereas pictures, videos and files get none,
 * because the bubble around them handles those taps.
 */
import { type ReactNode, useState } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { durationText } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { firstZelvLink } from '../../links/productLinks'
import type { RedpacketCardPayload } from '../../redpacket/packets/cardPayload'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, color, disc, inRow, square } from '../../ui/theme'
import { bodyFields } from '../store/bodyFields'
import {
  type ChatMessage,
  type ContactBody,
  type FileBody,
  type GroupBody,
  type LiveBody,
  readBody,
  type TokenBody,
  type VideoBody,
} from '../store/records'
import { VoiceMessage } from '../voice/VoiceMessage'
import { ChatPacket } from './ChatPacket'
import { FileGlyph, PlayGlyph } from './glyphs'
import { LinkCard } from './LinkCard'
import { LiveCard } from './LiveCard'
import { LoadingImage } from './LoadingImage'
import { fileNameText, fileSizeText, mediaSize } from './mediaLook'
import { ContactCard, GroupCard } from './PeopleCards'
import { RichText } from './RichText'
import { TokenCard } from './TokenCard'

/** Callbacks for taps on the content of a message. */
export type ContentTaps = {
  onTokenTap?(body: Partial<TokenBody>): void
  onContactTap?(body: Partial<ContactBody>): void
  onLiveTap?(body: Partial<LiveBody>): void
  onGroupTap?(body: Partial<GroupBody>): void
  onRedpacketTap?(payload: RedpacketCardPayload): void
  /** Returns whether a live room has ended. */
  liveEnded?(code: string): boolean
}

type Props = ContentTaps & {
  msg: ChatMessage
  isMine: boolean
  onLongPress?: (event: GestureResponderEvent) => void
}

/** These types have no bubble and no quote. */
const CARDS = new Set(['image', 'video', 'token', 'contact', 'redpacket', 'live', 'group'])
export const isCard = (type: string) => CARDS.has(type)

/** The content of a message. If its body is invalid, it is shown as text. */
export function MessageContent({ msg, isMine, onLongPress, ...taps }: Props): ReactNode {
  // Binds a callback to the body that its card shows; a missing callback gives an onPress that
  // does nothing. The comma after the type parameter keeps TSX from reading it as an element.
  const press = <Body,>(tap: ((body: Body) => void) | undefined, body: Body) => ({
    onPress: () => tap?.(body),
    onLongPress,
  })
  switch (msg.type) {
    case 'image': {
      const image = bodyFields<'image'>(msg)
      // The thumbnail is enough for the list, but url is required too, since a tap opens it. The
      // key remounts the view for another picture, so its spinner starts again.
      const uri = image.thumb || image.url
      if (image.url && uri) return <LoadingImage key={uri} uri={uri} {...mediaSize(image)} />
      break
    }
    case 'video': {
      const video = bodyFields<'video'>(msg)
      if (video.url) return <Video key={video.url} {...video} />
      break
    }
    case 'file':
      // There is no fallback to text here: a file without a name or url still gets its tile,
      // labelled 文件.
      return <File {...bodyFields<'file'>(msg)} isMine={isMine} />
    case 'voice': {
      const { url, dur } = bodyFields<'voice'>(msg)
      // A message that is still pending gets the placeholder even if it already has a url.
      if (!url || msg.pending) return <PendingVoice dur={dur} isMine={isMine} />
      return (
        <VoiceMessage key={url} url={url} dur={dur} isMine={isMine} onLongPress={onLongPress} />
      )
    }
    case 'redpacket': {
      const payload = (readBody(msg) ?? {}) as Partial<RedpacketCardPayload>
      if (!isPayload(payload)) break
      return (
        <ChatPacket
          key={payload.packetId}
          convId={msg.convId}
          isMine={isMine}
          payload={payload}
          onOpen={(packet) => taps.onRedpacketTap?.(packet)}
          onLongPress={onLongPress}
        />
      )
    }
    case 'token': {
      const token = bodyFields<'token'>(msg)
      // Either field is enough to draw a token. The key below remounts the card when the token
      // changes, so a reused row carries no state over.
      if (!token.contract && !token.symbol) break
      const key = `${token.chain}:${token.contract}`
      return (
        <TokenCard key={key} payload={token} isMine={isMine} {...press(taps.onTokenTap, token)} />
      )
    }
    case 'contact': {
      const contact = bodyFields<'contact'>(msg)
      if (!contact.userId) break
      return (
        <ContactCard payload={contact} isMine={isMine} {...press(taps.onContactTap, contact)} />
      )
    }
    case 'live': {
      const room = bodyFields<'live'>(msg)
      if (!room.code) break
      const ended = taps.liveEnded?.(room.code) ?? false
      return <LiveCard payload={room} ended={ended} {...press(taps.onLiveTap, room)} />
    }
    case 'group': {
      const group = bodyFields<'group'>(msg)
      if (!group.convId) break
      return <GroupCard payload={group} {...press(taps.onGroupTap, group)} />
    }
  }
  return <TextContent msg={msg} isMine={isMine} onLongPress={onLongPress} />
}

/**
 * Number also accepts numeric strings: "12" and 12 pass, while 0 and a missing id, which becomes
 * NaN, fail. Only packetId is tested; the other fields are taken on the type's word.
 */
const isPayload = (body: Partial<RedpacketCardPayload>): body is RedpacketCardPayload =>
  Number(body.packetId) > 0

type OwnLook = { isMine: boolean }

/** About one screen. Longer texts are collapsed. */
const MAX_LINES = 30
/**
 * Either limit is enough. 900 characters or 30 lines still count as short, 901 or 31 as long, and
 * a trailing line break adds a line.
 */
const isLong = (text: string) => text.length > 900 || text.split('\n').length > MAX_LINES

function TextContent({ msg, isMine, onLongPress }: Pick<Props, 'msg' | 'isMine' | 'onLongPress'>) {
  const t = useT()
  // The list reuses rows for other messages.
  const [opened, setOpened] = useState<string | null>(null)
  // A card type comes here only if its body was invalid, and MessageBubble draws no bubble for it.
  // Its text needs the normal colour, as there is no coloured background behind it.
  const inBubble = isMine && !isCard(msg.type)
  const text = msg.body ?? ''
  // opened holds the unfolded text and not a flag. When the row gets another text, the comparison
  // fails and a long one starts folded.
  const isFolded = isLong(text) && opened !== text
  const linkColor = inBubble ? '#D6ECFF' : color.blueInk
  // A message without a type counts as text. The raw body of an invalid card is not searched, so
  // it gets no link preview.
  const link = msg.type === 'text' || !msg.type ? firstZelvLink(text) : null
  return (
    <>
      <RichText
        text={text}
        color={inBubble ? color.onPrimary : color.text}
        linkColor={linkColor}
        numberOfLines={isFolded ? MAX_LINES : undefined}
        onLongPress={onLongPress}
      />
      {isFolded && (
        <Touch hitSlop={8} onPress={() => setOpened(text)}>
          <Text style={{ marginTop: 6, fontWeight: '700', color: linkColor }}>
            {t('展开', '查看全部')}
          </Text>
        </Touch>
      )}
      {link && <LinkCard link={link} isMine={isMine} onLongPress={onLongPress} />}
    </>
  )
}

function Video({ thumb, dur, ...pixels }: Partial<VideoBody>) {
  // pixels is what remains of the body after thumb and dur. The thumbnail gets the same size as
  // the box and covers it; without one the box stays black behind the play button.
  const size = mediaSize(pixels)
  const length = durationText(dur)
  return (
    <View style={[styles.video, size]}>
      {!!thumb && <LoadingImage uri={thumb} {...size} radius={0} absolute />}
      <View style={styles.play}>
        <PlayGlyph color="#fff" size={20} />
      </View>
      {!!length && <Text style={styles.length}>{length}</Text>}
    </View>
  )
}

function File({ name, size, isMine }: Partial<FileBody> & OwnLook) {
  const t = useT()
  // The size line is left out when this is empty, so the name stands alone.
  const sizeText = fileSizeText(size)
  return (
    <View style={styles.file}>
      <View style={styles.fileNames}>
        <Text style={[styles.fileName, { color: isMine ? color.onPrimary : color.text }]}>
          {name ? fileNameText(name) : t('文件')}
        </Text>
        {!!sizeText && (
          <Text style={[styles.small, { color: isMine ? 'rgba(255,255,255,0.8)' : color.muted }]}>
            {sizeText}
          </Text>
        )}
      </View>
      <View
        style={[
          styles.fileTile,
          { backgroundColor: isMine ? 'rgba(255,255,255,0.2)' : color.primaryTint },
        ]}
      >
        <FileGlyph color={isMine ? color.onPrimary : color.primary} />
      </View>
    </View>
  )
}

/** Shown until a voice message can be played. */
function PendingVoice({ dur, isMine }: { dur?: number } & OwnLook) {
  const t = useT()
  // The bar and label share this tone to suit the bubble's colour. A dur of 5 reads 5", while 0 or
  // a missing one reads 语音.
  const tone = isMine ? color.onPrimary : color.text
  return (
    <View style={styles.voice}>
      <PlayGlyph color={tone} />
      <View style={[styles.voiceBar, { backgroundColor: tone }]} />
      <Text style={{ color: tone }}>{dur ? `${dur}"` : t('语音')}</Text>
    </View>
  )
}

/**
 * The video box clips its thumbnail to the rounded corners, so the thumbnail itself is given
 * radius 0. A file is 212 wide unless its bubble is narrower.
 */
const styles = StyleSheet.create({
  small: { fontSize: 12, marginTop: 3 },
  video: { ...centred, borderRadius: 10, overflow: 'hidden', backgroundColor: '#000' },
  play: { ...disc(44), paddingStart: 3, backgroundColor: 'rgba(0,0,0,0.5)' },
  length: { position: 'absolute', bottom: 7, end: 9, color: '#fff', fontSize: 12 },
  file: { ...inRow, width: 212, maxWidth: '100%', gap: 10 },
  fileNames: { flex: 1 },
  fileName: { fontSize: 14, lineHeight: 19 },
  fileTile: { ...square(40), borderRadius: 9 },
  voice: { ...inRow, gap: 8 },
  voiceBar: { width: 60, height: 3, borderRadius: 2, opacity: 0.35 },
})
