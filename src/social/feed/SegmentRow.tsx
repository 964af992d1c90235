/*
 * Draws the segment tabs in the order of segmentKeys and reports a choice to the caller, which
 * holds the current segment. The msg tab also carries the unread count.
 */
import { View } from 'react-native'
import { useChat } from '../../chat/store/useChat'
import { useT } from '../../i18n/i18n'
import { CountBadge } from '../../ui/CountBadge'
import { Tabs } from '../../ui/segments'
import { SEGMENTS } from './segments'
import { type Segment, segmentKeys } from './useSegment'

type Props = { segment: Segment | null; onChoose: (segment: Segment) => void }

export function SegmentRow({ segment, onChoose }: Props) {
  const t = useT()
  // Summed inside the selector, so a chat update that leaves the total alone causes no render
  // here.
  const unread = useChat((chat) => chat.totalUnread())

  return (
    <View style={{ paddingHorizontal: 16 }}>
      <Tabs
        value={segment}
        onChange={onChoose}
        options={segmentKeys.map((key) => ({
          key,
          label: t(...SEGMENTS[key].label),
          mark: key === 'msg' && <CountBadge count={unread} />,
        }))}
      />
    </View>
  )
}
