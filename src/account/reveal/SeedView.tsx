/*
 * Shows a wallet's recovery phrase in steps driven by useReveal: a gate, a loading card, then the
 * phrase or an error with a retry. The export starts when the user presses the gate's button, and
 * the phrase is dropped when the view unmounts.
 */
import { useT } from '../../i18n/i18n'
import { ShownPhrase } from '../seed/SeedBackupFlow'
import { exportPhrase } from './exportPhrase'
import { ErrCard, Loading, RevealGate } from './revealKit'
import { useReveal } from './useReveal'

export function SeedView({ walletId, onDone }: { walletId: number; onDone: () => void }) {
  const t = useT()
  const { state, reveal } = useReveal(
    () =>
      exportPhrase(walletId, {
        singleKey: '该钱包由单个私钥导入,没有助记词。请到「查看/导出私钥」保存私钥。',
        notHere: '本机没有该钱包的私钥。请先用它的助记词或私钥重新导入。',
      }),
    '操作失败,请重试。',
  )

  switch (state.status) {
    case 'idle':
      return <RevealGate title={t('查看助记词')} onReveal={reveal} />
    case 'loading':
      return <Loading />
    case 'error':
      return <ErrCard title={t('无法查看')} reason={state.reason} onRetry={reveal} />
    case 'ready':
      return <ShownPhrase mnemonic={state.secret} onDone={onDone} />
  }
}
