/*
 * Feeds `LiveShelf` with the linked group from `tools` and the DApps from the live store, and
 * turns its taps into joining, forwarding or navigation.
 */
import { useNavigation } from '@react-navigation/native'
import { joinGroupAndOpen } from '../../chat/groups/joinGroupChat'
import { useT } from '../../i18n/i18n'
import { useBusy } from '../../ui/useBusy'
import { LiveShelf } from '../shelf/LiveShelf'
import { useLive } from '../useLive'
import type { RoomTools } from './useRoomTools'

/** Connects `LiveShelf` to the current room. */
export function RoomShelf({ tools }: { tools: RoomTools }) {
  const t = useT()
  const navigation = useNavigation()
  const { busy, run } = useBusy()
  // The fallback to an empty list stays outside the selector, where a new array on each call would
  // look like a changed value.
  const dapps = useLive(({ room }) => room?.dapps)
  const { linkedGroup } = tools

  return (
    <LiveShelf
      group={linkedGroup}
      dapps={dapps ?? []}
      joining={busy}
      onJoinGroup={() => linkedGroup && run(() => joinGroupAndOpen(navigation, linkedGroup, t))}
      onForwardGroup={() => tools.open({ name: 'forward', card: 'group' })}
      // Without the name chosen by the host, which could be misleading.
      onOpenDapp={({ url }) => navigation.navigate('DAppBrowser', { url })}
    />
  )
}
