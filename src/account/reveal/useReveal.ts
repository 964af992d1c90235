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
function sentenceFor(error: unknown, fallback: string): string {
  const text = error instanceof Error ? error.message : String(error ?? '')
  if (keyPageFailure(error).code === 'NOT_CONFIRMED') {
    return translated('身份验证未通过,请重试。')
  }
  return localizeMsg(text || fallback)
}

/** Loads a secret on request and keeps it while the view is open. */
export function useReveal<Secret>(load: () => Promise<Secret>, fallback: string) {
  const [state, setState] = useState<Revealed<Secret>>({ status: 'idle' })
  const latestRequest = useRef(0)

  async function reveal() {
    latestRequest.current += 1
    const request = latestRequest.current
    const finish = (next: Revealed<Secret>) => {
      if (request === latestRequest.current) setState(next)
    }
    setState({ status: 'loading' })
    try {
      finish({ status: 'ready', secret: await load() })
    } catch (err) {
      finish({ status: 'error', reason: sentenceFor(err, fallback) })
    }
  }

  function hide() {
    latestRequest.current += 1
    setState({ status: 'idle' })
  }

  return { state, reveal, hide }
}
