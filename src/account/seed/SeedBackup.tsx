import { useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { exportPhrase } from '../reveal/exportPhrase'
import { Loading } from '../reveal/revealKit'
import { useReveal } from '../reveal/useReveal'
import { useSession } from '../session'
import { AccountSheet, ResultCard } from '../sheetKit'
import { SeedBackupFlow } from './SeedBackupFlow'

/** The screen for writing down the recovery phrase of a wallet that was created on this device. */
export function SeedBackup() {
  const t = useT()
  const { goBack } = useNavigation()
  const { walletId } = useParams('SeedBackup')
  return (
    <AccountSheet title={t('备份助记词')} leaveText={t('关闭')} onLeave={goBack}>
      {/* The key resets the view for each wallet, so that it never shows the phrase of another one. */}
      <Backup key={walletId} walletId={walletId} onClose={goBack} />
    </AccountSheet>
  )
}

function Backup({ walletId, onClose }: { walletId: number; onClose: () => void }) {
  const t = useT()
  const { state, reveal, hide } = useReveal(
    () =>
      exportPhrase(walletId, {
        singleKey: '该钱包由单个私钥导入,没有助记词可备份。请妥善保管你导入时的私钥。',
        otherDevice: '本机没有该钱包的私钥。请先用它的助记词或私钥重新导入。',
      }),
    '导出失败,请重试。',
  )

  useEffect(() => {
    void reveal()
  }, [])

  const finish = () => {
    void useSession.getState().clearSeedPending(walletId)
    hide()
    onClose()
  }

  switch (state.status) {
    case 'idle':
    case 'loading':
      return <Loading />
    case 'error':
      return <ResultCard title={t('无法备份助记词')} text={state.reason} onPress={reveal} />
    case 'ready':
      return <SeedBackupFlow mnemonic={state.secret} onDone={finish} />
  }
}
