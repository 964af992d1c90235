/*
 * Shows a card with the user's avatar, name and QR code, and a button that copies the link inside
 * the code. Code loads the profile and builds the link once for both, so the copied link and the
 * scanned one are the same. Without a handle there is no link: the card leaves out the QR code and
 * the button is disabled. NameCard gets retry as its onNamed callback, so that the profile is
 * loaded again and a new handle can appear.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import { NameCard } from '../../account/NameCard'
import { Social, type UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { webHost } from '../../platform/settings'
import { copyText } from '../../ui/copyText'
import { LoadState } from '../../ui/EmptyState'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { QrCode } from '../../ui/QrCode'
import { Heading, Text } from '../../ui/Text'
import { color } from '../../ui/theme'
import { useLoad } from '../../ui/useLoad'
import { GradientButton } from '../../ui/walletKit'
import { PeopleScreen } from './PeopleScreen'
import { personName } from './people'

/** The user's own QR code, which opens their profile. */
export function MyQrCode() {
  return (
    <PeopleScreen title="我的二维码">
      <Code />
    </PeopleScreen>
  )
}

/**
 * Throwing turns a response without a profile into a failed load, which the user can retry. A
 * ready load therefore always holds a person, and Code needs no check for a missing one.
 */
async function askProfile(): Promise<UserBrief> {
  const { profile } = await Social.profile()
  if (!profile) throw new Error('Could not load the profile: the response has none')
  return profile
}

function Code() {
  const t = useT()
  const { load, retry } = useLoad('', askProfile, 'my code')
  // False until the load is ready, and possibly empty afterwards; both lead to an empty link. For
  // the handle alice the link ends in /u/alice.
  const handle = load.status === 'ready' && load.answer.handle
  const link = handle ? `${webHost}/u/${handle}` : ''
  return (
    <ScrollView contentContainerStyle={{ flexGrow: 1, padding: 20, gap: 20 }}>
      <NameCard style={{ margin: 0 }} onNamed={retry} />
      {load.status === 'ready' ? (
        <>
          <Card person={load.answer} link={link} />
          <GradientButton
            icon="copy"
            label={t('复制名片链接')}
            disabled={!link}
            onPress={() => copyText(link)}
          />
        </>
      ) : (
        <LoadState load={load} onRetry={retry} />
      )}
    </ScrollView>
  )
}

/**
 * The handle gets a line of its own only beside a display name. Without one, the heading already
 * shows the handle.
 */
function Card({ person, link }: { person: UserBrief; link: string }) {
  const t = useT()
  const { handle, displayName } = person
  return (
    <View style={styles.card}>
      <PersonAvatar person={person} size={60} />
      <Heading numberOfLines={2} style={styles.name}>
        {personName(person)}
      </Heading>
      {!!displayName && <Text style={styles.about}>@{handle}</Text>}
      {!!link && (
        <View style={styles.code}>
          <QrCode value={link} size={220} />
        </View>
      )}
      <Text style={styles.about}>{t('扫一扫上面的二维码,加我为好友')}</Text>
    </View>
  )
}

/**
 * The box around the code is a fixed white, not a theme color, because a scanner needs a light
 * margin around a QR code.
 */
const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    gap: 6,
    padding: 24,
    borderRadius: 20,
    backgroundColor: color.surface,
  },
  name: { marginTop: 6, fontSize: 20, fontWeight: '700', textAlign: 'center', color: color.text },
  about: { fontSize: 13, textAlign: 'center', color: color.muted },
  code: { marginVertical: 14, padding: 12, borderRadius: 12, backgroundColor: '#fff' },
})
