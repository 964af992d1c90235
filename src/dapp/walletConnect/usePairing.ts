import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { humanError } from '../../ui/humanError'
import { type Proposal, pairings } from './worker'

type State =
  | { status: 'idle' }
  | { status: 'pairing' }
  | { status: 'proposed'; proposal: Proposal }
  | { status: 'failed'; reason: string }

/** Pairs with each new address. The answer to an older one, or after leaving, is dropped. */
export function usePairing(firstUri?: string) {
  const [uri, setUri] = useState(firstUri)
  const [state, setState] = useState<State>({ status: 'idle' })

  // A link opened while the screen is showing takes the place of the one before.
  useEffect(() => {
    if (firstUri) setUri(firstUri)
  }, [firstUri])

  useEffect(() => {
    const { user, wallet } = useSession.getState()
    if (!uri || !user || !wallet) return
    let overtaken = false
    setState({ status: 'pairing' })
    pairings.pair(uri, user.id, wallet).then(
      (proposal) => !overtaken && setState({ status: 'proposed', proposal }),
      (error) => {
        if (overtaken) return
        setState({ status: 'failed', reason: humanError(error) })
        setUri(undefined) // so that the same address can be tried again
      },
    )
    return () => {
      overtaken = true
    }
  }, [uri])

  return { state, pair: setUri, done: () => setState({ status: 'idle' }) }
}
