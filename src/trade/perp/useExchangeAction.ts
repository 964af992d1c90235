import { useRef, useState } from 'react'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { osdexEnsureToken } from '../exchange/login'
import { isUnanswered } from '../exchange/request'
import { ctxOrNull } from './signer'

/** The exchange needs a moment until its lists show what it did. */
const RELOAD_AFTER_MS = 1500

export const UNKNOWN_OUTCOME = '请求可能已经生效。重试之前,请先查看持仓与委托。'

/** Sends orders and the like to the exchange, signed in as the active wallet and one at a time. */
export function useExchangeAction(reload: () => void) {
  const t = useT()
  const isBusy = useRef(false)
  const [running, setRunning] = useState<string | null>(null)

  /** Answers whether it worked; the user has been told of a failure. */
  async function write(
    name: string,
    failure: string,
    work: () => Promise<void>,
    /** Answers whether it has told the user about a failure itself. */
    onFailure: (error: unknown) => boolean = () => false,
  ) {
    const ctx = ctxOrNull()
    if (!ctx || isBusy.current) return false
    isBusy.current = true
    setRunning(name)
    let isSent = false
    try {
      await osdexEnsureToken(ctx)
      isSent = true
      await work()
      return true
    } catch (error) {
      if (isSent && onFailure(error)) return false
      if (isSent && isUnanswered(error)) void showMessage(t('交易所没有答复'), t(UNKNOWN_OUTCOME))
      else void showMessage(t(failure), humanError(error))
      return false
    } finally {
      isBusy.current = false
      setRunning(null)
      if (isSent) setTimeout(reload, RELOAD_AFTER_MS)
    }
  }

  /** What is being sent right now, by the name given to `write`. */
  return { write, running }
}
