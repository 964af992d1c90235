import { useRef, useState } from 'react'
import { keyPageFailure } from '../../../workers/failures'
import { translated } from '../../i18n/i18n'
import { localizeMsg } from '../../ui/humanError'

type Revealed<Secret> =
  | { status: 'idle' }
  | { status: 'loading' }
  | { status: 'error'; reason: string }
  | { status: 'ready'; secret: Secret }

/** Returns why a secret can't be shown: a failed authentication, the key page's reason, or the default text. */
function sentenceFor(error: unknown, otherwise: string): string {
  const text = error instanceof Error ? error.message : String(error ?? '')
  if (keyPageFailure(error).code === 'NOT_CONFIRMED') {
    return translated('身份验证未通过,请重试。')
  }
  return localizeMsg(text || otherwise)
}

/** Loads a secret on request and keeps it while the view is open. */
export function useReveal<Secret>(load: () => Promise<Secret>, otherwise: string) {
  const [state, setState] = useState<Revealed<Secret>>({ status: 'idle' })
  const turn = useRef(0)

  async function reveal() {
    turn.current += 1
    const mine = turn.current
    const settle = (next: Revealed<Secret>) => {
      if (mine === turn.current) setState(next)
    }
    setState({ status: 'loading' })
    try {
      settle({ status: 'ready', secret: await load() })
    } catch (err) {
      settle({ status: 'error', reason: sentenceFor(err, otherwise) })
    }
  }

  function hide() {
    turn.current += 1
    setState({ status: 'idle' })
  }

  return { state, reveal, hide }
}
