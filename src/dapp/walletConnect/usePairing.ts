import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { humanError } from '../../ui/humanError'
import { type Proposal, pairings } from './worker'

type State =
  | { status: 'idle' }
  | { status: 'pairing' }
  | { status: 'proposed'; proposal: Proposal }
  | { status: 'failed'; reason: string }

/** Pairs with each new URI. Ignores late responses. */
export function usePairing(firstUri?: string) {
  const [uri, setUri] = useState(firstUri)
  const [state, setState] = useState<State>({ status: 'idle' })

  // A link that arrives while the screen is open replaces the previous one.
  useEffect(() => {
    if (firstUri) setUri(firstUri)
  }, [firstUri])

  useEffect(() => {
    const { user, wallet } = useSession.getState()
    if (!uri || !user || !wallet) return
    let isObsolete = false
    setState({ status: 'pairing' })
    pairings.pair(uri, user.id, wallet).then(
      (proposal) => !isObsolete && setState({ status: 'proposed', proposal }),
      (error) => {
        if (isObsolete) return
        setState({ status: 'failed', reason: humanError(error) })
        setUri(undefined) // allow a retry with the same URI
      },
    )
    return () => {
      isObsolete = true
    }
  }, [uri])

  return { state, pair: setUri, done: () => setState({ status: 'idle' }) }
}
