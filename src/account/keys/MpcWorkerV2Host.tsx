/*
 * Hosts the threshold key page and shows what it asks of the user. Messages that `KeyWorkerPage`
 * passes on arrive in `receive`, where they switch the passkey overlay, report progress to the
 * bridge, or add and remove signing requests. The requests form a queue of which only the first is
 * shown; answering it informs the page and takes it off the queue. When the page is gone, overlay
 * and queue are cleared, because its requests can no longer be answered.
 */
import { type ComponentType, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { PairedAnswer, PairedRequest } from '../../../workers/walletconnect/confirm'
import { translated, useT } from '../../i18n/i18n'
import { hardwareKey } from '../../platform/hardwareKey'
import { TopLayer } from '../../platform/TopLayer'
import { LinkButton } from '../../ui/LinkButton'
import { ScreenFrame } from '../../ui/ScreenFrame'
import { centred } from '../../ui/theme'
import { askDevice } from '../lock/deviceAuth'
import { Working } from '../sheetKit'
import { useCanInterrupt } from '../useCanInterrupt'
import { mpc2, type WorkerProgress } from './bridge'
import { thresholdItems } from './deviceItems'
import { KeyWorkerPage, type PageMessage } from './KeyWorkerPage'
import scripts from './page/scripts.json'
import { runSysAuth } from './sysAuth'

/**
 * `answer` sends the response back into the page, while `reqId` lets a later `wc_gone` message
 * find the entry.
 */
type SignRequest = { reqId: string; request: PairedRequest; answer: Answer }

type Answer = (answer: PairedAnswer) => void

type Props = {
  active?: boolean
  /** Shows a WalletConnect request and carries it out if the user agrees. */
  PairedSheet: ComponentType<{ request: PairedRequest; onAnswer: Answer }>
}

const promptedHardwareKey: typeof hardwareKey = {
  generate: (id) => runSysAuth(() => hardwareKey.generate(id)),
  sign: (id, dataB64) => runSysAuth(() => hardwareKey.sign(id, dataB64)),
}

/** Runs the page with this device's shares of threshold wallets, and shows its requests. */
export function MpcWorkerV2Host({ active = false, PairedSheet }: Props) {
  // While this is false, a request stays in the queue unseen, and no answer is sent for it.
  const isUndisturbed = useCanInterrupt()
  const [passkeyPrompt, setPasskeyPrompt] = useState(false)
  const [requests, setRequests] = useState<SignRequest[]>([])

  const receive = (message: PageMessage, inject: (script: string) => void) => {
    switch (message.kind) {
      case 'mpc':
        // The answer to any command closes the overlay, even if the page has sent no `ui` message
        // to hide it.
        return setPasskeyPrompt(false)
      case 'ui':
        return setPasskeyPrompt(Boolean(message.show))
      case 'progress':
        return mpc2._progress(message as WorkerProgress)
      case 'wc_confirm': {
        const reqId = String(message.reqId)
        const request: SignRequest = {
          reqId,
          request: message.request as PairedRequest,
          answer(answer) {
            // Each value becomes a script literal, and the template joins the array with commas
            // into three arguments. Refusing request abc with null gives "abc",false,null.
            const values = [reqId, answer !== null, answer].map((value) => JSON.stringify(value))
            inject(`window.__wcConfirmResolve(${values}); true`)
          },
        }
        // The next request waits, so that the user doesn't confirm it by accident.
        return setRequests((waiting) => [...waiting, request])
      }
      case 'wc_gone':
        return setRequests((waiting) => waiting.filter(({ reqId }) => reqId !== message.reqId))
      default:
        return undefined
    }
  }

  // Undefined when the queue is empty, which hides the sheet. Its ID also serves as the `key` of
  // the frame, so the next request starts with a fresh sheet and inherits no state from the one
  // before.
  const request = requests[0]
  const answer: Answer = (response) => {
    if (!request) return
    request.answer(response)
    // Removes the answered object itself and not simply the first entry, because the queue may
    // have changed since this render.
    setRequests((waiting) => waiting.filter((other) => other !== request))
  }

  return (
    <>
      <KeyWorkerPage
        bridge={mpc2}
        active={active}
        page="threshold"
        firstScript={scripts.threshold}
        services={{
          items: thresholdItems,
          confirm: (reason) => askDevice(translated(reason)),
          hardwareKey: promptedHardwareKey,
        }}
        onMessage={receive}
        onGone={() => {
          setPasskeyPrompt(false)
          setRequests([])
        }}
      />
      <PasskeyOverlay visible={passkeyPrompt} onCancel={() => setPasskeyPrompt(false)} />
      {request && isUndisturbed && (
        <View style={styles.cover}>
          <ScreenFrame key={request.reqId} onBack={() => answer(null)}>
            <PairedSheet request={request.request} onAnswer={answer} />
          </ScreenFrame>
        </View>
      )}
    </>
  )
}

/** Covers the screen during the passkey prompt. */
function PasskeyOverlay({ visible, onCancel }: { visible: boolean; onCancel(): void }) {
  const t = useT()
  return (
    <TopLayer visible={visible} level="dialog" onBack={onCancel}>
      <View style={styles.waiting} testID="passkey-overlay">
        <Working text={t('请按系统提示完成通行密钥验证…')} />
        <LinkButton quiet label={t('取消')} onPress={onCancel} />
      </View>
    </TopLayer>
  )
}

/**
 * With `box-none`, `cover` takes no touches itself; only the views inside it do.
 */
const styles = StyleSheet.create({
  /** Lies above the app without changing its layout. */
  cover: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  waiting: { ...centred, flex: 1, padding: 32, gap: 20, backgroundColor: '#f4f5f7' },
})
