import { Suspense, use } from 'react'
import type { Resting as Component } from './Resting.types'

const never = new Promise<never>(() => {})

const Drawn: Component = ({ isHidden, children }) => (isHidden ? use(never) : children)

/** What waits for something stays in the page, and draws all that came meanwhile once it goes on. */
export const Resting: Component = (props) => (
  <Suspense fallback={null}>
    <Drawn {...props} />
  </Suspense>
)
