/*
 * Offers a button that opens the invitation sheet to a user who is alone in a group and may
 * invite. The open state lives here, and once memberCount is no longer 1, button and sheet
 * disappear together.
 */
import { useState } from 'react'
import { View } from 'react-native'
import type { GroupDetail } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { GradientButton } from '../../ui/walletKit'
import { InviteSheet } from '../groups/info/InviteSheet'
import { canInvite } from '../store/groupRecords'

type Props = { convId: number; myId: number; detail: GroupDetail }

/** Shown while the user is the only member. */
export function InviteOffer({ convId, myId, detail }: Props) {
  const { memberCount, myRole, joinMode, code } = detail
  const t = useT()
  const [isOpen, setIsOpen] = useState(false)
  // This return must stay below the hooks, which have to run in the same order on each render. A
  // missing memberCount also hides the offer.
  if (memberCount !== 1 || !canInvite(myRole, joinMode)) return null
  return (
    <View style={{ padding: 16 }}>
      <GradientButton
        label={t('邀请好友入群')}
        height={42}
        onPress={() => setIsOpen(true)}
        style={{ alignSelf: 'center', minWidth: 180 }}
      />
      <InviteSheet
        convId={convId}
        visible={isOpen}
        joinMode={joinMode}
        code={code}
        memberIds={[myId]}
        onClose={() => setIsOpen(false)}
        onInvited={() => {}} // the socket reports new members
      />
    </View>
  )
}
