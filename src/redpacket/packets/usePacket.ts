import { useCallback, useEffect, useState } from 'react'
import { requireLogin } from '../../account/requireLogin'
import type { ApiError } from '../../api/ApiError'
import { type Redpacket, Rp } from '../../api/redpacket'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { rpErrKey } from './errorTexts'
import { useRp } from './useRp'

/** Why the user can't claim. */
type GrabReason = { errKey?: string; message?: string; needApproval?: boolean }

/** The user's share, in base units. */
export type Share = {
  amount: string
  decimals?: number
  symbol: string
  isBest: boolean
  /** Whether the balance of this token has been withdrawn. */
  isWithdrawn?: boolean
}

type Opened = { packet: Redpacket; canGrab: boolean; reason: GrabReason | null }

const LOOK_MS = 5000

/** Loads the packet of a share code and claims from it. */
export function usePacket(code: string) {
  const [opened, setOpened] = useState<Opened | null>(null)
  const [sender, setSender] = useState('')
  const [share, setShare] = useState<Share | null>(null)
  const [failure, setFailure] = useState<unknown>(null)
  const [activity, setActivity] = useState<'loading' | 'grabbing' | null>('loading')
  /** Whether the user has requested to join the packet's group. */
  const [applied, setApplied] = useState(false)
  const hasApplied = applied && rpErrKey(opened?.reason) === 'needJoin'

  const read = useCallback(async () => {
    const { packet, sender, canGrab = false, reason = null } = await Rp.byCode(code)
    setOpened({ packet, canGrab, reason })
    if (sender) setSender(sender.name ?? '')
    else {
      // Some services name the sender only here. Without the name, the title is shorter.
      Rp.detail(packet.id)
        .then((detail) => setSender(detail.sender?.name ?? ''))
        .catch(() => {})
    }
    const { mine, token } = packet
    if (mine) {
      setShare({ ...mine, ...token, isBest: false })
      // The card may not know the share if the response was lost or another phone claimed it.
      const { cards, ensureCards } = useRp.getState()
      if (!cards[packet.id]?.mine) ensureCards([packet.id], true)
    }
  }, [code])

  const load = useCallback(() => {
    setActivity('loading')
    setFailure(null)
    read()
      .catch(setFailure)
      .finally(() => setActivity(null))
  }, [read])

  useEffect(load, [load])
  // Polls until an admin accepts the request to join.
  useEffect(() => {
    if (!hasApplied) return
    return repeatWhileVisible(() => read().catch(() => {}), LOOK_MS)
  }, [hasApplied, read])

  /** `autoComplete` also joins the group or follows the sender. */
  async function grab(autoComplete = false) {
    if (!opened || activity || !requireLogin()) return
    setActivity('grabbing')
    setFailure(null)
    try {
      const {
        amount,
        display,
        decimals,
        symbol,
        isBest = false,
      } = await Rp.grab(opened.packet.id, { autoComplete })
      useRp.getState().markMine(opened.packet.id, amount, display)
      setShare({ amount, decimals, symbol, isBest })
    } catch (error) {
      await explain(error, autoComplete).catch(setFailure)
    } finally {
      setActivity(null)
    }
  }

  async function explain(error: unknown, autoComplete: boolean) {
    switch (rpErrKey(error)) {
      case 'needJoin':
      case 'needFollow': {
        const { errKey, message, needApproval } = error as ApiError
        setOpened(
          (current) =>
            current && { ...current, reason: { errKey, message, needApproval: !!needApproval } },
        )
        // Each tap fulfils only one requirement. The first one may have followed the sender.
        setApplied(autoComplete && !!needApproval && rpErrKey(opened?.reason) === 'needJoin')
        return
      }
      case 'already': // the response to an earlier attempt was lost
      case 'finished': // other users were faster
      case 'expired':
        return read()
      default:
        setFailure(error)
    }
  }

  return { opened, sender, share, failure, activity, hasApplied, load, grab }
}
