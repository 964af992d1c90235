import { type ReactNode, Suspense, use } from 'react'
import { Platform } from 'react-native'

type Props = { isHidden: boolean; children: ReactNode }

const never = new Promise<never>(() => {})

const Drawn = ({ isHidden, children }: Props) => (isHidden ? use(never) : children)

/** Nothing in it is drawn anew while it is hidden, but all at once when it shows again. */
export const Freeze = (props: Props) => (
  <Suspense fallback={null}>
    <Drawn {...props} />
  </Suspense>
)

/**
 * For lists that measure themselves: browsers take the size of everything on a hidden screen for nothing,
 * and these would begin anew.
 */
export const FreezeInBrowser = Platform.OS === 'web' ? Freeze : ({ children }: Props) => children
