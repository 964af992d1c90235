import { useRef, useState } from 'react'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { osdexEnsureToken } from '../exchange/login'
import { isResponseLost } from '../exchange/request'
import { ctxOrNull } from './signer'

/** The exchange updates its lists with a delay. */
const RELOAD_AFTER_MS = 1500

export const UNKNOWN_OUTCOME = '请求可能已经生效。重试之前,请先查看持仓与委托。'

/** Sends changes such as orders to the exchange, one at a time and with the login of the active wallet. */
export function useExchangeAction(reload: () => void) {
  const t = useT()
  const isBusy = useRef(false)
  const [running, setRunning] = useState<string | null>(null)

  /** Returns whether it succeeded. Failures are shown to the user. */
  async function write(
    name: string,
    failure: string,
    work: () => Promise<void>,
    /** Returns true if it has shown the failure itself. */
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
      if (isSent && isResponseLost(error)) void showMessage(t('交易所没有答复'), t(UNKNOWN_OUTCOME))
      else void showMessage(t(failure), humanError(error))
      return false
    } finally {
      isBusy.current = false
      setRunning(null)
      if (isSent) setTimeout(reload, RELOAD_AFTER_MS)
    }
  }

  /** The name of the running action, as passed to `write`. */
  return { write, running }
}
