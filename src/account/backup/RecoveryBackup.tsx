/*
 * Walks the user through making or replacing a recovery code, one step at a time. The flow object
 * from useRecoveryBackup holds the shared state, and the components here render its current step
 * and call back into it. From the intro, a verified e-mail code leads to the new recovery code.
 * Finishing that step carries its coverage over to the closing summary. Apart from the flow, only
 * the tick that confirms the written copy is kept here.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useScreenGuard } from '../../platform/useScreenGuard'
import { Screen } from '../../ui/headers'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { CodeForm } from '../proof/CodeForm'
import { useSession } from '../session'
import { cardText } from '../sheetKit'
import { CodeToKeep, WrittenDown } from './CodeToKeep'
import { IntroStep } from './IntroStep'
import { oldCodeNote } from './oldCodeNote'
import { type Coverage, type RecoveryBackupFlow, useRecoveryBackup } from './useRecoveryBackup'

/**
 * Source strings, keyed by the flow's mode. They stay untranslated here because t comes from a
 * hook and exists only while a component renders.
 */
const texts = {
  first: {
    title: '验证邮箱以生成恢复码',
    about: '我们已向你的账号邮箱发送了验证码。验证通过后会生成恢复码并备份你的全部钱包。',
    submit: '验证并生成',
  },
  rotate: {
    title: '验证邮箱以更换恢复码',
    about:
      '我们已向你的账号邮箱发送了验证码。输入验证码后,将把全部钱包重新备份到新的恢复码,并使旧码失效。',
    submit: '验证并更换',
  },
}

/** Creates the account's first recovery code, or replaces it. */
export function RecoveryBackup() {
  const t = useT()
  const { goBack } = useNavigation()
  const hasWallet = useSession((session) => session.wallet !== null)
  const flow = useRecoveryBackup()
  // On only while the code itself is on the screen. The intro, the e-mail form and the summary
  // don't contain it.
  useScreenGuard(flow.step.name === 'show')

  return (
    <Screen title={t('备份恢复码')}>
      <ScrollView contentContainerStyle={styles.body} keyboardShouldPersistTaps="handled">
        {/* There is no active wallet for a moment while the session is renewed. */}
        {hasWallet || flow.busy ? (
          <CurrentStep flow={flow} onClose={goBack} />
        ) : (
          <View style={S.card}>
            <Text style={styles.text}>{t('请先创建钱包,再备份恢复码。')}</Text>
          </View>
        )}
      </ScrollView>
    </Screen>
  )
}

/**
 * Switching on the name narrows the union, so code and coverage can be read only in the steps that
 * carry them. The coverage of 'show' has to be passed to finish, because the 'done' step replaces
 * the whole state.
 */
function CurrentStep({ flow, onClose }: { flow: RecoveryBackupFlow; onClose: () => void }) {
  const { step } = flow
  switch (step.name) {
    case 'intro':
      // The proof has a step of its own, so the e-mail form appears while the flow is still at
      // 'intro'. For a first code, the flow leaves the form before it starts generating. For a
      // replacement, the form stays while the request runs, so that it can show the waiting
      // notice.
      return flow.proof.step === 'code' ? <EmailCodeStep flow={flow} /> : <IntroStep flow={flow} />
    case 'show':
      return <ShowCodeStep code={step.code} onDone={() => flow.finish(step.coverage)} />
    case 'done':
      return <DoneStep coverage={step.coverage} onClose={onClose} />
  }
}

function EmailCodeStep({ flow }: { flow: RecoveryBackupFlow }) {
  const t = useT()
  const { title, about, submit } = texts[flow.mode]
  // False for a first code, and null if the new code can restore every wallet. In both cases the
  // card falls back to the general text. Otherwise the note names the wallets that still need the
  // old code. rotateRecoveryCode gets the same ids as already accepted and asks again only if
  // others turn up.
  const oldCodeText = flow.mode === 'rotate' && oldCodeNote(flow.missingIds, t)

  return (
    <>
      <View style={S.card}>
        <Text style={cardText.title}>{t(title)}</Text>
        <Text style={[cardText.hint, { marginBottom: 0 }]}>{oldCodeText || t(about)}</Text>
      </View>
      <View style={S.card}>
        <Text style={S.label}>{t('邮箱验证码')}</Text>
        <CodeForm proof={flow.proof} submit={submit} placeholder="请输入验证码" />
        {flow.waiting && (
          <Text style={cardText.small} accessibilityLiveRegion="polite">
            {t('网络中断,正在等待服务确认新的恢复码是否生效。请不要关闭 App。')}
          </Text>
        )}
        <LinkButton label={t('取消')} disabled={flow.busy} onPress={flow.proof.back} />
      </View>
    </>
  )
}

/**
 * The button stays disabled until the box is ticked, because finishing also tells the session that
 * the user has seen the code.
 */
function ShowCodeStep({ code, onDone }: { code: string; onDone: () => void }) {
  const t = useT()
  const [acknowledged, setAcknowledged] = useState(false)

  return (
    <>
      <View style={S.card}>
        <Text style={[S.label, { marginBottom: 0 }]}>{t('你的恢复码')}</Text>
        <CodeToKeep code={code} />
      </View>
      <View style={{ paddingTop: 6 }}>
        <WrittenDown checked={acknowledged} onChange={setAcknowledged} />
      </View>
      <GradientButton
        label={t('完成备份')}
        disabled={!acknowledged}
        onPress={onDone}
        testID="recovery-finish"
      />
    </>
  )
}

function DoneStep({ coverage, onClose }: { coverage: Coverage; onClose: () => void }) {
  const t = useT()
  // A first code reports covered and skipped, a replacement only missingIds, so the defaults hide
  // whatever doesn't apply. With covered 2 and skipped 1, the general advice and both counts
  // appear. With missingIds [7], only the note about the old code does.
  const { covered = 0, skipped = 0, missingIds = [] } = coverage
  return (
    <>
      <View style={[S.card, { gap: 8 }]}>
        <Text style={cardText.title}>{t('恢复码已启用')}</Text>
        <Text style={styles.text}>
          {oldCodeNote(missingIds, t) ??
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
