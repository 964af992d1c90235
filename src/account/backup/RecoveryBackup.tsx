import { useNavigation } from '@react-navigation/native'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useScreenGuard } from '../../platform/useScreenGuard'
import { WalletHeader } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { useSession } from '../session'
import { cardText } from '../sheetKit'
import { EmailCodeStep } from './EmailCodeStep'
import { IntroStep } from './IntroStep'
import { oldCodeNote } from './oldCodeNote'
import { ShowCodeStep } from './ShowCodeStep'
import { type Coverage, type RecoveryBackupFlow, useRecoveryBackup } from './useRecoveryBackup'

/** Gives the account its recovery code, or another one in its place. */
export function RecoveryBackup() {
  const t = useT()
  const { goBack } = useNavigation()
  const hasWallet = useSession((session) => session.wallet !== null)
  const flow = useRecoveryBackup()
  useScreenGuard(flow.step.name === 'show')

  return (
    <View style={S.screen}>
      <WalletHeader title={t('备份恢复码')} onBack={goBack} />
      <ScrollView contentContainerStyle={styles.body} keyboardShouldPersistTaps="handled">
        {/* While the session is renewed there is no wallet for a moment. */}
        {hasWallet || flow.busy ? (
          <CurrentStep flow={flow} onClose={goBack} />
        ) : (
          <View style={S.card}>
            <Text style={styles.text}>{t('请先创建钱包,再备份恢复码。')}</Text>
          </View>
        )}
      </ScrollView>
    </View>
  )
}

function CurrentStep({ flow, onClose }: { flow: RecoveryBackupFlow; onClose: () => void }) {
  const { step } = flow
  switch (step.name) {
    case 'intro':
      return flow.proof.step === 'code' ? <EmailCodeStep flow={flow} /> : <IntroStep flow={flow} />
    case 'show':
      return <ShowCodeStep code={step.code} onDone={() => flow.finish(step.coverage)} />
    case 'done':
      return <DoneStep coverage={step.coverage} onClose={onClose} />
  }
}

function DoneStep({ coverage, onClose }: { coverage: Coverage; onClose: () => void }) {
  const t = useT()
  const { covered = 0, skipped = 0, left = [] } = coverage
  return (
    <>
      <View style={[S.card, { gap: 8 }]}>
        <Text style={cardText.title}>{t('恢复码已启用')}</Text>
        <Text style={styles.text}>
          {oldCodeNote(left, t) ??
            t('换设备时,用邮箱验证加这串恢复码即可找回钱包。请妥善离线保管。')}
        </Text>
        {covered > 0 && (
          <Text style={styles.text}>
            {t('已为 N 个钱包启用恢复').replace('N', String(covered))}
          </Text>
        )}
        {skipped > 0 && (
          <Text style={styles.text}>
            {t(
              '另有 M 个钱包因本设备无密钥未覆盖,请在持有这些钱包的设备上再次备份恢复码。',
            ).replace('M', String(skipped))}
          </Text>
        )}
      </View>
      <GradientButton label={t('完成')} onPress={onClose} testID="recovery-close" />
    </>
  )
}

const styles = StyleSheet.create({
  body: { padding: 16, paddingBottom: 40 },
  text: { ...S.muted, fontSize: 14, lineHeight: 21 },
})
