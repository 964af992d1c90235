/*
 * Maps the current step of the private-key flow to its screen. The step is a union told apart by
 * `name`, so each case can pass on the data that its step carries, such as the candidates or the
 * phrase. The screens answer by calling functions of `flow`; nothing is stored here.
 */
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { MenuRow } from '../../ui/MenuRow'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { SeedBackupFlow } from '../seed/SeedBackupFlow'
import { cardText } from '../sheetKit'
import { ImportAddressPicker } from './ImportAddressPicker'
import { ImportStep } from './ImportStep'
import { KeyProgressStep } from './KeyProgressStep'
import type { KeyStep, PrivateKeyFlow } from './usePrivateKeyWallet'

export function PrivateKeySteps({ flow, step }: { flow: PrivateKeyFlow; step: KeyStep }) {
  switch (step.name) {
    case 'pktype':
      return <TypeStep flow={flow} />
    case 'pkimport':
      return <ImportStep flow={flow} />
    // The step already holds the work, phase and addresses that the progress view takes as props.
    case 'pkworking':
      return <KeyProgressStep {...step} />
    // `commit` gets the full list beside the chosen addresses, so it can also tell which ones were
    // left out.
    case 'pkpick':
      return (
        <ImportAddressPicker
          candidates={step.candidates}
          initialSelected={step.initialSelected}
          onConfirm={(chosen) => void flow.commit(chosen, step.candidates)}
          onBack={flow.backToImport}
        />
      )
    case 'pkseed':
      return <SeedBackupFlow mnemonic={step.mnemonic} onDone={flow.finishBackup} />
  }
}

/**
 * The first choice: a new phrase or an import. Going back from here calls `leave`.
 */
function TypeStep({ flow }: { flow: PrivateKeyFlow }) {
  const t = useT()
  return (
    <View style={S.card}>
      <Text style={cardText.title}>{t('私钥钱包')}</Text>
      <Text style={cardText.hint}>
        {t(
          '私钥保存在本机设备(iOS 钥匙串 / 安卓密钥库),完整私钥仅在本机使用,绝不上传服务器。换手机时,只有助记词或私钥能找回它。',
        )}
      </Text>
      <MenuRow
        icon="shield"
        title={t('新建助记词钱包')}
        subtitle={t('生成一组新助记词,派生 EVM / TRX / SOL / BTC 地址')}
        onPress={flow.create}
        testID="keys-create"
      />
      <MenuRow
        icon="market"
        title={t('导入已有钱包')}
        subtitle={t('用助记词或单个私钥导入')}
        onPress={flow.openImport}
        testID="keys-import"
      />
      <LinkButton label={t('返回上一步')} onPress={flow.leave} />
    </View>
  )
}
