import type { ComponentType } from 'react'
import { LiveTab } from '../../live/hall/LiveTab'
import { ChatSegment } from './ChatSegment'
import { FeedSegment } from './FeedSegment'

export type Segment = 'msg' | 'feed' | 'live'

type Shown = { label: string; Body: ComponentType<{ onMoreLive: () => void }> }

/** The parts of the Social tab, in the order of their labels. */
export const SEGMENTS: Record<Segment, Shown> = {
  msg: { label: '消息', Body: ChatSegment },
  feed: { label: '动态', Body: FeedSegment },
  live: { label: '直播', Body: LiveTab },
}

export const segmentKeys = Object.keys(SEGMENTS) as Segment[]
