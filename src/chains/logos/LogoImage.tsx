import { Image } from 'expo-image'
import { type ReactNode, useState } from 'react'
import { disc } from '../../ui/theme'

type Props = {
  /** URLs, which are tried one after another. */
  candidates: readonly (string | undefined)[]
  size: number
  hasBorder?: boolean
  /** Shown if no image loads. */
  children: ReactNode
}

/** Shows the first image that loads, in a circle. */
export function LogoImage({ candidates, ...props }: Props) {
  // Without duplicates, because an image that failed reports no second error.
  const addresses = [...new Set(candidates)].filter((address) => !!address) as string[]
  // The key restarts the attempts for another coin.
  return <Attempts key={addresses.join(' ')} addresses={addresses} {...props} />
}

function Attempts({
  addresses,
  size,
  hasBorder,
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
      style={[{ ...disc(size), backgroundColor: '#1a1f2e' }, hasBorder && RING]}
    />
  )
}

export const RING = { borderWidth: 1.5, borderColor: '#ffffff' }
