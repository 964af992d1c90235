import type { ReactNode } from 'react'
import { Sheet } from '../../ui/Sheet'
import { DappLogo } from '../DappLogo'

type Props = {
  /** Empty for an unknown one. */
  host: string
  title: string
  /** Says where the request comes from. */
  source(host: string): string
  onClose(): void
  children: ReactNode
}

/** The end of a name tells whose it is. All of a long one would push the rest off small screens. */
const MAX_HOST_LENGTH = 50
const endOf = (host: string) =>
  host.length > MAX_HOST_LENGTH ? `…${host.slice(1 - MAX_HOST_LENGTH)}` : host

/** Which site asks, and for what. Only a button answers it. */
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
