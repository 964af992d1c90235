import { Image } from 'expo-image'
import { type ReactNode, useState } from 'react'
import { disc } from '../../ui/theme'

type Props = {
  /** Addresses to try in turn. */
  candidates: readonly (string | undefined)[]
  size: number
  ring?: boolean
  /** What ends the list when no picture loads. */
  children: ReactNode
}

/** The first picture that loads, in a circle. */
export function LogoImage({ candidates, ...props }: Props) {
  // Once each: a picture that failed does not fail again when it is asked for in a row.
  const addresses = [...new Set(candidates)].filter((address) => !!address) as string[]
  // Another coin begins with its own first picture, however far the last one got.
  return <Attempts key={addresses.join(' ')} addresses={addresses} {...props} />
}

function Attempts({
  addresses,
  size,
  ring,
  children,
}: Omit<Props, 'candidates'> & { addresses: string[] }) {
  const [failed, setFailed] = useState(0)
  const uri = addresses[failed]
  if (!uri) return children
  return (
    <Image
      alt=""
      source={{ uri }}
      recyclingKey={uri}
      cachePolicy="memory-disk"
      transition={120}
      onError={() => setFailed(failed + 1)}
      style={[{ ...disc(size), backgroundColor: '#1a1f2e' }, ring && RING]}
    />
  )
}

export const RING = { borderWidth: 1.5, borderColor: '#ffffff' }
