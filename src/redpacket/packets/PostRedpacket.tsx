/*
 * Expands a bare packet ID into a tappable card within a post. A signed-out reader gets a button
 * that leads to onboarding, and no card. For a signed-in reader the packet's details are loaded
 * and reduced to one payload, which feeds both the card and the sheet that a tap on it opens. The
 * local state just tracks whether that sheet is open.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { Rp } from '../../api/redpacket'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { ff, inRow } from '../../ui/theme'
import { useLoad } from '../../ui/useLoad'
import { cardPayload } from './cardPayload'
import { RP } from './looks'
import { RedpacketCard } from './RedpacketCard'
import { RedpacketOpenSheet } from './RedpacketOpenSheet'

/** The red packet of a post, which contains only its ID. */
export function PostRedpacket({ id }: { id: number }) {
  const t = useT()
  const isSignedIn = useSession(({ user }) => !!user)
  // The key is null while signed out and becomes the ID as text, such as '42', after sign-in, so
  // the load follows the session.
  const { load } = useLoad(isSignedIn ? String(id) : null, () => Rp.detail(id))
  const [isOpen, setOpen] = useState(false)
  if (!isSignedIn) {
    const signIn = () => useSession.getState().openOnboarding('create')
    return (
      <Touch onPress={signIn} style={styles.signIn}>
        <Icon name="packet" size={20} color="#fff" />
        <Text style={styles.signInText}>{t('登录后领取红包')}</Text>
      </Touch>
    )
  }
  if (load.status !== 'ready') return null // the post is shown without it
  const payload = cardPayload(load.answer.packet)
  return (
    <View style={{ marginTop: 10, alignItems: 'flex-start' }}>
      <RedpacketCard payload={payload} onOpen={() => setOpen(true)} />
      <RedpacketOpenSheet visible={isOpen} payload={payload} onClose={() => setOpen(false)} />
    </View>
  )
}

const styles = StyleSheet.create({
  signIn: {
    ...inRow,
    alignSelf: 'flex-start',
    gap: 8,
    marginTop: 10,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 14,
    backgroundColor: RP.red,
  },
  signInText: { fontFamily: ff.bodySemi, fontSize: 14, color: '#fff' },
})
