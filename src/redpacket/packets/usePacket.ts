import { useCallback, useEffect, useState } from 'react'
import { requireLogin } from '../../account/requireLogin'
import type { ApiError } from '../../api/ApiError'
import { type Redpacket, Rp } from '../../api/redpacket'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { rpErrKey } from './errorTexts'
import { useRp } from './useRp'

/** What keeps the user from grabbing. */
type GrabReason = { errKey?: string; message?: string; needApproval?: boolean }

/** What the user got, in base units. */
export type Share = {
  amount: string
  decimals?: number
  symbol: string
  isBest: boolean
  /** Nothing of this token is left to withdraw. */
  isWithdrawn?: boolean
}

type Opened = { packet: Redpacket; canGrab: boolean; reason: GrabReason | null }

const LOOK_MS = 5000

/** The packet behind a share code, and the way to grab from it. */
export function usePacket(code: string) {
  const [opened, setOpened] = useState<Opened | null>(null)
  const [sender, setSender] = useState('')
  const [share, setShare] = useState<Share | null>(null)
  const [failure, setFailure] = useState<unknown>(null)
  const [activity, setActivity] = useState<'loading' | 'grabbing' | null>('loading')
  /** The user has asked to join the group that the packet is for. */
  const [applied, setApplied] = useState(false)
  const hasApplied = applied && rpErrKey(opened?.reason) === 'needJoin'

  const read = useCallback(async () => {
    const { packet, sender, canGrab = false, reason = null } = await Rp.byCode(code)
    setOpened({ packet, canGrab, reason })
    setSender(sender?.name ?? '')
    const { mine, token } = packet
    if (mine) {
      setShare({ ...mine, ...token, isBest: false })
      // Its card does not know of a grab whose answer was lost, or that another phone made.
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
  // The group lets them in whenever somebody there looks at the request.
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
          (now) => now && { ...now, reason: { errKey, message, needApproval: !!needApproval } },
        )
        // A tap does one thing at a time: the first may only have followed the sender.
        setApplied(autoComplete && !!needApproval && rpErrKey(opened?.reason) === 'needJoin')
        return
      }
      case 'already': // the answer to an earlier try was lost
      case 'finished': // others were quicker
      case 'expired':
        return read()
      default:
        setFailure(error)
    }
  }

  return { opened, sender, share, failure, activity, hasApplied, load, grab }
}
