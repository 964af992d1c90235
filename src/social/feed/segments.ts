import type { ComponentType } from 'react'
import { CommunityTab } from './CommunityTab'
import { FeedSegment } from './FeedSegment'

export type Segment = 'msg' | 'feed'

type Shown = { label: string; Body: ComponentType<{ onMoreLive: () => void }> }

/** The parts of the Social tab, in the order of their labels. */
export const SEGMENTS: Record<Segment, Shown> = {
  msg: { label: '消息', Body: CommunityTab },
  feed: { label: '动态', Body: FeedSegment },
}

export const segmentKeys = Object.keys(SEGMENTS) as Segment[]
