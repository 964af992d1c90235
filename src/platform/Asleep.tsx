import { type ReactNode, Suspense, use } from 'react'

type Props = { isHidden: boolean; children: ReactNode }

const never = new Promise<never>(() => {})

const Drawn = ({ isHidden, children }: Props) => (isHidden ? use(never) : children)

/** Nothing in it is drawn anew while it is hidden, but all at once when it shows again. */
export const Asleep = (props: Props) => (
  <Suspense fallback={null}>
    <Drawn {...props} />
  </Suspense>
)
