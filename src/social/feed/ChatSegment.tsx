/*
 * Embeds the conversation list, with CommunityTab as its empty view.
 */
import { ConversationList } from '../../chat/list/ConversationList'
import { CommunityTab } from './CommunityTab'

export const ChatSegment = () => <ConversationList embedded emptyComponent={<CommunityTab />} />
