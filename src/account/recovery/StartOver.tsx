import { useRef, useState } from 'react'
import { fmtT, joinList, useT } from '../../i18n/i18n'
import { ErrorText } from '../../ui/ErrorText'
import { Text } from '../../ui/Text'
import { GradientButton } from '../../ui/walletKit'
import { keysElsewhere } from '../backup/oldCodeNote'
import { rotateRecoveryCode } from '../backup/rotateRecoveryCode'
import { labelIn } from '../notices/noticeCopy'
import { CodeForm } from '../proof/CodeForm'
import { useEmailProof } from '../proof/useEmailProof'
import { useSession } from '../session'
import { cardText, Working } from '../sheetKit'

/**
 * Gives an account that lost its phone and its recovery code a new code and a new wallet, which becomes the
 * active one. The dialog with the new code opens by itself.
 */
export function StartOver({ email, onDone }: { email: string; onDone: () => void }) {
  const t = useT()
  const wallets = useSession((session) => session.wallets)
  const [lostIds] = useState(() => keysElsewhere(wallets))
  const hasNewCode = useRef(false)
  const proof = useEmailProof({
    address: email,
    async onProof({ tempToken = '' }) {
      // The service accepts the new code only once, so a retry only creates the wallet.
      hasNewCode.current ||= (await rotateRecoveryCode(tempToken, lostIds, () => {})) !== null
      // If the user cancels, only the lost code could restore a new wallet.
      if (hasNewCode.current) await useSession.getState().createWallet()
      onDone()
    },
  })

  if (proof.step === 'code') {
    return proof.busy ? (
      <Working text={t('正在创建你的钱包')} />
    ) : (
      <>
        <Text style={cardText.title}>{t('邮箱验证码')}</Text>
        <CodeForm proof={proof} submit="创建新钱包" onBack={proof.back} />
      </>
    )
  }
  return (
    <>
      <Text style={cardText.title}>{t('创建新钱包')}</Text>
      <Text style={cardText.hint}>
        {fmtT(t('除非你找到旧手机,否则 {wallets} 里的资产就找不回来了。'), {
          wallets: joinList(lostIds.map(labelIn(wallets))),
        })}
      </Text>
      <Text style={cardText.hint}>
        {t('我们会给你新的恢复码和新的钱包。请先用邮箱验证码确认是你本人。')}
      </Text>
      <ErrorText text={proof.error} style={cardText.wrong} />
      <GradientButton
        label={t('发送验证码')}
        loading={proof.busy}
        onPress={() => void proof.sendCode('recovery_reset')}
        testID="start-over"
      />
    </>
  )
}
