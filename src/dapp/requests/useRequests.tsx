import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useSession } from '../../account/session'
import { disconnect, hostsOf, loadConnections, ownerOf, useDappConnections } from '../connections'
import type { ProviderRequest, RequestingPage } from '../protocol'
import { isTrustedDapp, normHost } from '../trustedHosts'
import { ConfirmSheet } from './ConfirmSheet'
import { ConnectSheet } from './ConnectSheet'
import { type Browser, createDispatcher } from './dispatcher'
import { accountsScript } from './evmRequests'

export type Requests = {
  handle(page: RequestingPage, request: ProviderRequest): void
  /** Whether the page that shows may see the wallet; undefined while that is unknown. */
  pageConnected: boolean | undefined
  disconnectPage(): Promise<void>
  /** The connect prompt and the confirmation sheet. */
  dialogs: ReactNode
}

type Shown = {
  /** Host of the page that shows. */
  activeHost: string
  /** Runs a script in that page. */
  inject(script: string): void
}

/** What pages ask of the wallet, and the user's say in it. */
export function useRequests({ activeHost, inject, ...browser }: Browser & Shown): Requests {
  // Pages ask between two drawings of the screen, too.
  const latest = useRef(browser)
  latest.current = browser
  const [{ handle, prompts, desk }] = useState(() => createDispatcher(() => latest.current))
  const [prompt] = useStore(prompts)
  const { open } = useStore(desk)

  const owner = useSession((state) => ownerOf(state.wallet?.addresses))
  const connections = useDappConnections((state) => state.map)
  useEffect(() => void loadConnections(), [])

  const host = normHost(activeHost)
  function isPageConnected(): boolean | undefined {
    if (!owner || !host) return undefined
    if (isTrustedDapp(`https://${host}`)) return true
    return connections ? hostsOf(connections, owner).includes(host) : undefined
  }

  return {
    handle,
    pageConnected: isPageConnected(),
    async disconnectPage() {
      if (!owner || !host) return
      await disconnect(owner, host)
      inject(accountsScript(null))
    },
    // One at a time: phones show no second layer while the first is open.
    dialogs: open ? (
      <ConfirmSheet key={open.since} open={open} />
    ) : prompt ? (
      <ConnectSheet prompt={prompt} />
    ) : null,
  }
}
