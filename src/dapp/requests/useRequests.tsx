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
  /** Disconnects the site at an address. */
  disconnect(url: string): Promise<void>
  throttle: RequestThrottle
  /** The connection prompt and the confirmation sheet. */
  dialogs: ReactNode
}

/**
 * Handles the requests of sites and shows their sheets. `shownTab` is null while another screen is
 * open, because a sheet there would seem to belong to it.
 */
export function useRequests(browser: Browser, shownTab: string | null): Requests {
  // Requests can arrive between two renders.
  const latest = useRef(browser)
  latest.current = browser
  const [{ handle, prompts, queue, throttle }] = useState(() =>
    createDispatcher(() => latest.current),
  )
  const prompt = useStore(prompts).find(({ tab }) => tab === shownTab)
  const { open } = useStore(queue)

  return {
    handle,
    throttle,
    disconnect: (url) =>
      disconnect(ownerOf(useSession.getState().wallet?.addresses), connectionKeyOf(url)),
    // Show one sheet at a time, because phones can't stack them.
    dialogs:
      open && open.tab === shownTab ? (
        <ConfirmSheet
          key={open.since}
          open={open}
          onAnswer={throttle.once(open.tab, open.answer)}
        />
      ) : prompt ? (
        // The key gives each site a new sheet, so that a double tap can't accept the next one.
        <ConnectSheet
          key={prompt.host}
          prompt={prompt}
          onAnswer={throttle.once(prompt.tab, prompt.resolve)}
        />
      ) : null,
  }
}
