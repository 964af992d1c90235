import type { ReactNode } from 'react'
import { Sheet } from '../../ui/Sheet'
import { DappLogo } from '../DappLogo'

type Props = {
  /** Empty if the site is unknown. */
  host: string
  title: string
  /** Returns the line that says where the request comes from. */
  source(host: string): string
  onClose(): void
  children: ReactNode
}

/** Shortens host names at the start, because the end identifies the owner. */
const MAX_HOST_LENGTH = 50
const endOf = (host: string) =>
  host.length > MAX_HOST_LENGTH ? `…${host.slice(1 - MAX_HOST_LENGTH)}` : host

/** The frame of all sheets that a site can open. Only its buttons close it. */
export const SiteSheet = ({ host, title, source, onClose, children }: Props) => (
  <Sheet
    visible
    title={title}
    subtitle={source(endOf(host))}
    logo={host && <DappLogo url={`https://${host}`} name={host} size={40} />}
    onClose={onClose}
    keepOpen
  >
    {children}
  </Sheet>
)
