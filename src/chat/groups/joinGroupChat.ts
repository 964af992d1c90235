/*
 * Takes a user into the chat of a group, and joins first if they are not a member yet. Membership
 * comes from the caller or else from the stored conversations. The answer to the join request then
 * leads to the chat, to a notice that approval is pending, or to a refusal. A refusal that names a
 * missing token ends in an offer to get it.
 */
import { Im, type MissingToken } from '../../api/im'
import { networkName } from '../../chains/catalogue'
import { tokenDetailTarget, tokenKeyOf } from '../../chains/tokenKeys'
import { formatBalance } from '../../format/amounts'
import { fmtT } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import type { RouteParams } from '../../navigation/routes'
import { Alert } from '../../platform/alert'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { useChat } from '../store/useChat'

type Navigation = { navigate(screen: 'ChatRoom', params: RouteParams['ChatRoom']): void }

type Group = {
  convId: number
  title?: string | null
  /** The invite code, which some groups require. */
  code?: string | null
  /** Undefined if unknown. */
  isMember?: boolean
}

/**
 * Opens the chat of a group, after joining it if needed. "pending" means that the
 * owner has to approve it.
 */
export async function joinGroupAndOpen(
  navigation: Navigation,
  group: Group,
  t: (text: string) => string,
): Promise<'opened' | 'pending' | 'failed'> {
  const convId = Number(group.convId)
  const { conversations, loadConversations } = useChat.getState()
  const open = () => {
    navigation.navigate('ChatRoom', { convId, title: group.title ?? '', type: 'group' })
    return 'opened' as const
  }
  // An explicit false still leads to a join, because ?? turns to the list only for undefined or
  // null.
  if (group.isMember ?? conversations.some((each) => each.convId === convId)) return open()

  try {
    const { joined, pending, message } = await Im.joinGroup(convId, undefined, group.code)
    if (joined) {
      // Reloads before opening, so that the list is asked for the new group first.
      await loadConversations()
      return open()
    }
    if (pending) {
      void showMessage(t('已提交申请'), t('群主通过后你会收到通知'))
      return 'pending'
    }
    // A refusal can also come as a normal answer. Without a message it fails silently.
    if (message) void showMessage(t('无法加入'), humanError(message))
    return 'failed'
  } catch (error) {
    // Object() makes even a thrown null or undefined safe to destructure.
    const { needToken } = Object(error) as { needToken?: MissingToken }
    if (needToken) offerToken(needToken, t)
    else void showMessage(t('无法加入'), humanError(error))
    return 'failed'
  }
}

function offerToken(token: MissingToken, t: (text: string) => string) {
  const { chain, contract, symbol, min = '', missing } = token
  // Without a target the alert keeps only its cancel button.
  const target = tokenDetailTarget(tokenKeyOf(chain, contract), symbol, { chain })
  const text = t('入群需要持有 {min} {symbol}({network}),你还差 {missing}。')
  const values = {
    min: formatBalance(min),
    missing: formatBalance(missing, 18),
    symbol,
    network: networkName(chain) ?? '',
  }
  Alert.alert(t('无法加入'), fmtT(text, values), [
    { text: t('取消'), style: 'cancel' },
    ...(target
      ? [{ text: t('去购买'), onPress: () => navigationRef.navigate('TokenDetail', target) }]
      : []),
  ])
}
