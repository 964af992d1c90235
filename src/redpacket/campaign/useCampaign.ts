/*
 * Keeps one campaign up to date for a screen. `load` runs at once and then every five seconds
 * through `repeatWhileVisible`, until the campaign is missing or settled. It is also returned, so
 * that the screen can refresh by itself.
 */
import { useCallback, useEffect, useState } from 'react'
import { Hongbao, type HongbaoCampaign } from '../../api/account'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { isSettled } from './state'

const POLL_MS = 5000

type Loaded =
  | { status: 'loading' }
  | { status: 'failed' }
  | { status: 'missing' }
  | { status: 'shown'; campaign: HongbaoCampaign }

/** Loads a campaign and polls it until it is settled. */
export function useCampaign(code: string) {
  const [loaded, setLoaded] = useState<Loaded>({ status: 'loading' })

  const load = useCallback(async () => {
    try {
      const campaign = await Hongbao.detail(code)
      setLoaded(campaign.ok ? { status: 'shown', campaign } : { status: 'missing' })
    } catch {
      // Keep the last known state.
      setLoaded((last) => (last.status === 'loading' ? { status: 'failed' } : last))
    }
  }, [code])

  useEffect(() => {
    void load()
  }, [load])

  // 'failed' isn't final: polling goes on, and the next answer replaces the error.
  const isFinal =
    loaded.status === 'missing' || (loaded.status === 'shown' && isSettled(loaded.campaign))
  // Returns what `repeatWhileVisible` gives back as the effect's cleanup, so the old polling ends
  // when `load` changes or the state becomes final.
  useEffect(() => {
    if (isFinal) return
    return repeatWhileVisible(load, POLL_MS)
  }, [isFinal, load])

  return { loaded, load }
}
