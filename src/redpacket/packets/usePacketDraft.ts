/*
 * Turns what the user enters into a request for a new packet, recomputed on each render. Only the
 * raw entries are state. Chain, token, mode, amount and count are derived from them together with
 * the config, the session and the caps, so an entry that no longer fits is replaced without being
 * overwritten. calculateTotal then yields either a problem to show or the units and total from
 * which the order is built.
 */
import { useState } from 'react'
import { useSession } from '../../account/session'
import type {
  NewRedpacket,
  RedpacketConfig,
  RedpacketRequirement,
  RedpacketToken,
} from '../../api/redpacket'
import { useClientConfig } from '../../wallet/config/clientConfig'
import { sanitizeAmountInput } from './amounts'
import {
  calculateTotal,
  holdingOf,
  type PacketChain,
  type RedpacketComposeContext,
  selectableChains,
  selectableTokens,
} from './draft'

/** A confirmed packet. Later changes of the form don't affect it. */
export type PacketOrder = {
  request: NewRedpacket
  chain: PacketChain
  token: RedpacketToken
  /** In base units. */
  total: string
}

const HOUR_SECONDS = 3600
export const LIFETIMES = [
  { seconds: HOUR_SECONDS, label: '1 小时' },
  { seconds: 6 * HOUR_SECONDS, label: '6 小时' },
  { seconds: 24 * HOUR_SECONDS, label: '24 小时' },
  { seconds: 72 * HOUR_SECONDS, label: '72 小时' },
] as const

export type PacketDraft = ReturnType<typeof usePacketDraft>

/** The content of the form, and the order that results from it. */
export function usePacketDraft(config: RedpacketConfig | null, ctx: RedpacketComposeContext) {
  const wallet = useSession((session) => session.wallet)
  const balances = useSession((session) => session.balances)
  const caps = useClientConfig(({ cfg }) => cfg.socialRedpacket)
  const isDirect = ctx.scene === 'dm'
  const [entered, setEntered] = useState({
    chain: '',
    tokenId: 0,
    mode: 'random' as 'random' | 'equal',
    amount: '',
    count: null as string | null,
    blessing: '',
    expiresIn: (24 * HOUR_SECONDS) as number,
    mustFollow: false,
    mustJoin: false,
  })

  const chains = config ? selectableChains(config, wallet) : []
  const tokensOn = (chain: string) => (config ? selectableTokens(config, chain, balances) : [])
  const hasMoneyOn = ({ chain }: PacketChain) =>
    tokensOn(chain).some((offer) => (holdingOf(balances, offer)?.amount ?? 0) > 0)
  // The user's choice wins while it is still selectable, then the first chain with a token that
  // has a balance, then the first chain. Without a config the list is empty and the chain
  // undefined.
  const chain =
    chains.find((offer) => offer.chain === entered.chain) ?? chains.find(hasMoneyOn) ?? chains[0]
  const tokens = tokensOn(chain?.chain ?? '')
  const token = tokens.find(({ id }) => id === entered.tokenId) ?? tokens[0]

  const mode = isDirect || !config?.random ? 'equal' : entered.mode
  // A token with 18 decimals is limited to 6 here, one with 2 keeps its 2.
  const amount = sanitizeAmountInput(entered.amount, Math.min(token?.decimals ?? 6, 6))
  // With a cap of 100 and a group of 8 the maximum is 8, or 100 once joining is required. A
  // missing or zero ctx.maxCount leaves the cap.
  const cap = isDirect ? caps.maxCountDm : caps.maxCountGroup
  // Users who have to join first aren't members yet, so the group's size is no limit.
  const maxCount = Math.min(cap, (!entered.mustJoin && ctx.maxCount) || cap)
  // Null means the count was never edited, so the default follows the limit: 3 for a maximum of 3,
  // 5 for 100. An emptied field is '' and stays empty.
  const countText = entered.count ?? String(Math.min(5, maxCount))
  const count = isDirect ? 1 : Number(countText)
  const reckoning = token && calculateTotal({ mode, amount, count, maxCount }, token)

  const requirements: RedpacketRequirement[] = []
  if (!isDirect && entered.mustFollow && ctx.selfUserId) {
    requirements.push({ type: 'follow', userId: ctx.selfUserId })
  }
  if (!isDirect && entered.mustJoin && ctx.groupAdminConvId) {
    requirements.push({ type: 'join_group', convId: ctx.groupAdminConvId })
  }

  let order: PacketOrder | null = null
  if (chain && token && reckoning && 'units' in reckoning) {
    const { units, total } = reckoning
    // The units are the amount of one share in an equal packet, but the sum of all shares in a
    // random one.
    order = {
      request: {
        scene: ctx.scene,
        sceneId: ctx.sceneId ?? null,
        dmTargetId: ctx.dmTargetId ?? null,
        chain: chain.chain,
        tokenId: token.id,
        ...(mode === 'equal' ? { mode, shareAmount: units } : { mode, totalAmount: units }),
        count,
        blessing: entered.blessing.trim() || undefined,
        requirements: requirements.length ? requirements : undefined,
        expiresIn: entered.expiresIn,
      },
      chain,
      token,
      total: total.toString(),
    }
  }

  /** After the first input, keep the preselected token even if the balances change. */
  const change = (changes: Partial<typeof entered>) =>
    setEntered((last) => ({
      ...last,
      chain: chain?.chain ?? '',
      tokenId: token?.id ?? 0,
      ...changes,
    }))

  // The derived count, mode and amount replace the raw ones of the same name, so their order after
  // the spread matters. The chain and token in effect are chosenChain and token, not the entered
  // ids.
  return {
    ...entered,
    count: countText,
    change,
    chains,
    chosenChain: chain,
    tokens,
    token,
    mode,
    amount,
    problem: reckoning && 'problem' in reckoning ? reckoning.problem : null,
    order,
  }
}
