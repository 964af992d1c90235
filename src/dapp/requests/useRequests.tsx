import { type ReactNode, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useSession } from '../../account/session'
import { disconnect, ownerOf } from '../connections'
import type { ProviderRequest, RequestingPage } from '../protocol'
import { connectionKeyOf } from '../trustedHosts'
import { ConfirmSheet } from './ConfirmSheet'
import { ConnectSheet } from './ConnectSheet'
import { type Browser, createDispatcher } from './dispatcher'
import type { RequestThrottle } from './requestThrottle'

type Requests = {
  handle(page: RequestingPage, request: ProviderRequest): void
  /** The site at an address no longer sees the wallet. */
  disconnect(url: string): Promise<void>
  patience: RequestThrottle
  /** The connect prompt and the confirmation sheet. */
  dialogs: ReactNode
}

/**
 * What pages ask of the wallet, and the user's say in it. `shownTab` is null behind another screen: there, or
 * over another site, a sheet would pass for one of theirs.
 */
export function useRequests(browser: Browser, shownTab: string | null): Requests {
  // Pages ask between two drawings of the screen, too.
  const latest = useRef(browser)
  latest.current = browser
  const [{ handle, prompts, desk, patience }] = useState(() =>
    createDispatcher(() => latest.current),
  )
  const prompt = useStore(prompts).find(({ tab }) => tab === shownTab)
  const { open } = useStore(desk)

  return {
    handle,
    patience,
    disconnect: (url) =>
      disconnect(ownerOf(useSession.getState().wallet?.addresses), connectionKeyOf(url)),
    // One at a time: phones show no second layer while the first is open.
    dialogs:
      open && open.tab === shownTab ? (
        <ConfirmSheet
          key={open.since}
          open={open}
          onAnswer={patience.once(open.tab, open.answer)}
        />
      ) : prompt ? (
        // Each site's is a new one: a second tap on the first must not agree to the next.
        <ConnectSheet
          key={prompt.host}
          prompt={prompt}
          onAnswer={patience.once(prompt.tab, prompt.resolve)}
        />
      ) : null,
  }
}
