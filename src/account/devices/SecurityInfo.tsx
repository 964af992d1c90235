import { useNavigation } from '@react-navigation/native'
import { ScrollView, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { WalletHeader } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { useSession } from '../session'

/** Who holds which part of the key, and what that means for the user. */
export function SecurityInfo() {
  const t = useT()
  const { goBack } = useNavigation()
  const threeShares = useSession(({ wallet }) => wallet?.scheme === 'dkls23_2of3')

  return (
    <View style={S.screen}>
      <WalletHeader title={t('安全架构说明')} onBack={goBack} />
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        {threeShares ? (
          <Card
            title={t('MPC 2/3 非托管')}
            text={t(
              'MPC 2/3(DKLS23 / FROST / MuSig2),私钥拆成 3 片:本机硬件安全区(Keychain)、服务端、云端恢复片,任意 2 片即可签名。转账需 Face ID 验证,完整私钥从不组装,服务端无法单独动用你的资产。',
            )}
          />
        ) : (
          <Card
            title={t('MPC 2/2 非托管')}
            text={t(
              'MPC 2/2(DKLS23 / FROST / MuSig2),私钥分片存于本机硬件安全区(Keychain),转账需 Face ID 验证。完整私钥从不组装,服务端无法单独动用你的资产。',
            )}
          />
        )}
        <Card
          quiet
          title={t('跨设备恢复')}
          text={t(
            '通行密钥(Passkey)跨设备恢复:换手机后用 Face ID + 邮箱验证即可自动找回钱包。密钥经 iCloud Keychain / Google Password Manager 端到端加密同步。',
          )}
        />
        <Card
          quiet
          title={t('最终控制权在你手上')}
          text={t(
            '这是非托管钱包。即使平台停止服务,你也可凭恢复码在本机重组私钥、导出到任意钱包。请务必备份好恢复码。',
          )}
        />
      </ScrollView>
    </View>
  )
}

function Card({ title, text, quiet }: { title: string; text: string; quiet?: boolean }) {
  return (
    <View style={[S.card, { gap: 8 }]}>
      <Text style={{ fontFamily: theme.ff.bold, fontSize: 16, color: theme.color.text }}>
        {title}
      </Text>
      <Text style={{ lineHeight: 21, color: quiet ? theme.color.muted : theme.color.text }}>
        {text}
      </Text>
    </View>
  )
}
