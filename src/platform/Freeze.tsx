import { type ReactNode, Suspense, use } from 'react'
import { Platform } from 'react-native'

type Props = { isHidden: boolean; children: ReactNode }

const never = new Promise<never>(() => {})

const Drawn = ({ isHidden, children }: Props) => (isHidden ? use(never) : children)

/** Pauses the rendering of its children while they are hidden. */
export const Freeze = (props: Props) => (
  <Suspense fallback={null}>
    <Drawn {...props} />
  </Suspense>
)

/**
 * For lists that measure themselves: on a hidden screen browsers report a size of 0, which would reset
 * them.
 */
export const FreezeInBrowser = Platform.OS === 'web' ? Freeze : ({ children }: Props) => children
