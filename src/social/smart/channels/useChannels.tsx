/*
 * Loads the channels with the user's subscriptions and makes a subscribe button for a given
 * channel. A tap runs through useToggle, which gets show to patch the loaded list and the request
 * to follow or unfollow.
 */
import { useSession } from '../../../account/session'
import { Radar, type RadarChannel } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { PillButton } from '../../../ui/PillButton'
import { useLoad } from '../../../ui/useLoad'
import { useToggle } from '../useToggle'

/** Loads the categories and the user's subscriptions. */
export function useChannels() {
  const userId = useSession(({ user }) => user?.id)
  const { load, retry, change } = useLoad(
    `${userId}`,
    async () => (await Radar.channels()).channels ?? [],
    'channels',
  )
  // Copies the one channel that changes and keeps the others as they are. A category that isn't in
  // the list changes nothing.
  const show = (category: string, following: boolean) =>
    change((all) =>
      all.map((channel) => (channel.category === category ? { ...channel, following } : channel)),
    )
  // Ignore taps until the list is loaded.
  const settled = async () => load.status === 'failed' && retry()
  const button = (channel: RadarChannel) => (
    <Subscribe channel={channel} show={show} settled={settled} />
  )
  return { load, retry, button }
}

type Props = {
  channel: RadarChannel
  show: (category: string, on: boolean) => void
  settled: () => Promise<unknown>
}

function Subscribe({ channel: { category, following = false }, show, settled }: Props) {
  const t = useT()
  // The wanted state picks the request: true follows, false unfollows.
  const { busy, change } = useToggle(
    (on) => show(category, on),
    (on) => (on ? Radar.followChannel : Radar.unfollowChannel)(category).then(settled),
  )
  return (
    <PillButton
      on={following}
      quiet={following}
      label={t(following ? '已订阅' : '订阅')}
      busy={busy}
      onPress={() => change(!following)}
    />
  )
}
