/*
 * Settles whether this device sends or receives wallet keys and shows the matching screen. A code
 * scanned beforehand makes it the sender, the lacksKeys parameter makes it the receiver, and
 * otherwise the user picks. Both roles need a signed-in user. A receiver can verify an e-mail
 * address right here, and once the session has a user id, the key request takes over. A sender
 * without a user id is told to sign in first.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ScrollView, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { byCamera } from '../../links/deviceCode'
import { useParams } from '../../navigation/useParams'
import { useScreenGuard } from '../../platform/useScreenGuard'
import { Screen } from '../../ui/headers'
import { MenuRow } from '../../ui/MenuRow'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { ProofSteps } from '../proof/ProofSteps'
import { useEmailProof } from '../proof/useEmailProof'
import { useSession } from '../session'
import { cardText } from '../sheetKit'
import { ReceiveKeys } from './ReceiveKeys'
import { SendKeys } from './SendKeys'
import { signInByCode } from './signInByCode'

type Role = 'pick' | 'receive' | 'send'

/** Transfers the keys of threshold wallets from one device to another. */
export function DeviceLink() {
  const t = useT()
  const { goBack } = useNavigation()
  const params = useParams('DeviceLink')
  // Copied into state on the first render, because the effect below empties the shared value and
  // later renders still need the code.
  const [scanned] = useState(() => byCamera.code)
  const userId = useSession((session) => session.user?.id)
  const setMpcWanted = useSession((session) => session.setMpcWanted)
  // A scanned code wins over lacksKeys, since it was read from the device that is waiting for
  // keys.
  const [role, setRole] = useState<Role>(scanned ? 'send' : params?.lacksKeys ? 'receive' : 'pick')
  useScreenGuard(role === 'receive')

  // Clears the shared value once this screen has its copy, so that a later visit doesn't act on an
  // old scan.
  useEffect(() => {
    byCamera.code = undefined
  }, [])

  // The key page has to be open before anybody has signed in.
  useEffect(() => {
    setMpcWanted(true)
    return () => setMpcWanted(false)
  }, [setMpcWanted])

  // The order of the checks matters. 'send' gets here only without a user id, because a signed-in
  // sender is rendered outside the scroll view. After that only 'receive' is left, and the missing
  // id decides between verifying the e-mail address and requesting the keys.
  const content = () => {
    if (role === 'pick') return <Pick onPick={setRole} />
    if (role === 'send') return <SignInFirst onBack={() => setRole('pick')} />
    if (userId === undefined) return <VerifyEmail />
    return <ReceiveKeys userId={userId} onDone={goBack} />
  }

  // After a scan the user has never seen the choice of role, so going back from SendKeys leaves
  // the screen instead of returning to that choice.
  return (
    <Screen title={t('多设备恢复')}>
      {role === 'send' && userId !== undefined ? (
        <SendKeys
          userId={userId}
          scanned={scanned}
          onBack={scanned ? goBack : () => setRole('pick')}
          onDone={goBack}
        />
      ) : (
        <ScrollView contentContainerStyle={{ padding: 16 }} keyboardShouldPersistTaps="handled">
          {content()}
        </ScrollView>
      )}
    </Screen>
  )
}

function Pick({ onPick }: { onPick: (role: Role) => void }) {
  const t = useT()
  return (
    <>
      <Text style={cardText.hint}>
        {t('在你的两台设备间安全转移钱包密钥,无需手抄恢复码。新设备先验证邮箱即可,无需登录。')}
      </Text>
      <View style={[S.card, { paddingVertical: 6 }]}>
        <MenuRow
          icon="qr"
          title={t('我是新设备(出示二维码)')}
          subtitle={t('本设备缺少密钥,生成二维码让旧设备扫描以接收密钥。')}
          onPress={() => onPick('receive')}
          testID="link-receive"
        />
      </View>
      <View style={[S.card, { paddingVertical: 6 }]}>
        <MenuRow
          icon="scan"
          title={t('我有钱包(扫描二维码)')}
          subtitle={t('本设备持有密钥,扫描新设备的二维码,把密钥安全发送过去。')}
          onPress={() => onPick('send')}
          testID="link-send"
        />
      </View>
    </>
  )
}

/** Signs in on the new device, which then can request the keys. */
function VerifyEmail() {
  const t = useT()
  const proof = useEmailProof({
    // Only an explicit false counts as a missing account. An answer without the field passes.
    isKnown: ({ hasAccount }) => hasAccount !== false,
    onProof: signInByCode,
  })
  const hint = t('扫码恢复无需登录。先输入你注册钱包时用的邮箱,我们发一条验证码。')
  return (
    <View style={S.card}>
      <ProofSteps proof={proof} hint={hint} />
    </View>
  )
}

function SignInFirst({ onBack }: { onBack: () => void }) {
  const t = useT()
  return (
    <View style={S.card}>
      <Text style={cardText.hint}>
        {t('发送方应是你那台仍持有钱包、且已登录该账号的旧设备。请在旧设备上打开本页扫码。')}
      </Text>
      <GradientButton label={t('返回')} onPress={onBack} />
    </View>
  )
}
