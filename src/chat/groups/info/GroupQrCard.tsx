/*
 * Shows a card with which people can be brought into a group: its picture, title, size and number,
 * the invite link as a QR code, and a button that copies the link. The code and the button both
 * start from the same `code`, so they have to be changed together.
 */
import { StyleSheet, View } from 'react-native'
import type { GroupDetail } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { DialogCard } from '../../../ui/DialogCard'
import { QrCode } from '../../../ui/QrCode'
import { Heading, Text } from '../../../ui/Text'
import { color } from '../../../ui/theme'
import { GradientButton } from '../../../ui/walletKit'
import { ChatAvatar } from '../../room/ChatAvatar'
import { membersText } from '../../room/membersText'
import { copyInviteLink, inviteLink } from './inviteLink'

/**
 * `code` is passed apart from `detail` because it may be missing there. The caller renders the
 * card only once it has a non-empty one, so no fallback is needed here.
 */
type Props = { detail: GroupDetail; code: string; onClose: () => void }

/** Shows a group's invite link as a QR code. */
export function GroupQrCard({ detail, code, onClose }: Props) {
  const t = useT()
  const { title, avatarUrl, memberCount } = detail

  return (
    <DialogCard onClose={onClose} style={styles.card}>
      <ChatAvatar url={avatarUrl} size={52} />
      <Heading numberOfLines={2} style={styles.title}>
        {title || t('群聊')}
      </Heading>
      <Text style={styles.about}>{`${membersText(t, memberCount)} · ${t('群号')} ${code}`}</Text>
      <View style={styles.code}>
        <QrCode value={inviteLink(code)} size={180} />
      </View>
      <Text style={styles.about}>{t('扫码或凭群号 / 邀请链接加入')}</Text>
      <GradientButton
        icon="copy"
        label={t('复制邀请链接')}
        onPress={() => copyInviteLink(code)}
        style={{ marginTop: 6 }}
      />
    </DialogCard>
  )
}

/**
 * The panel behind the QR code has a fixed white instead of a theme colour, as scanners need a
 * light margin and strong contrast. Its padding of 10 keeps that margin around the 180 wide code.
 */
const styles = StyleSheet.create({
  card: { maxWidth: 330, alignItems: 'center', gap: 8 },
  title: { fontSize: 18, fontWeight: '700', textAlign: 'center', color: color.text },
  about: { fontSize: 13, textAlign: 'center', color: color.muted },
  code: { padding: 10, borderRadius: 12, backgroundColor: '#fff' },
})
