/*
 * Explains to the user where the key of the current wallet is kept. The wallet's scheme in the
 * session chooses the text: a private-key wallet gets one card with `WHOLE_KEY`, and any other
 * case gets three cards about the split key, moving to a new phone and exporting.
 */
import { ScrollView, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Screen } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { useSession } from '../session'

/** Text for private-key wallets. */
export const WHOLE_KEY =
  '完整私钥只在这台手机上,服务端没有任何部分。请抄写助记词:它在任何钱包 App 里都能用,手机丢失后,只有它能找回这个钱包。'

/** Explains who holds which part of the key. */
export function SecurityInfo() {
  const t = useT()
  // Without a wallet in the session this is false, so the cards about the split key appear.
  const hasWholeKey = useSession(({ wallet }) => wallet?.scheme === 'privatekey')

  return (
    <Screen title={t('安全架构说明')}>
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        {hasWholeKey ? (
          <Card title={t('私钥钱包')} text={t(WHOLE_KEY)} />
        ) : (
          <>
            <Card
              title={t('MPC 2/3 非托管')}
              text={t(
                'MPC 2/3(DKLS23 / FROST / MuSig2),私钥拆成 3 片:本机硬件安全区(Keychain)、服务端、云端恢复片,任意 2 片即可签名。转账需 Face ID 验证,完整私钥从不组装,服务端无法单独动用你的资产。',
              )}
            />
            <Card
              quiet
              title={t('跨设备恢复')}
              text={t(
                '只有你的恢复码或旧手机能把密钥带到新手机。密钥不会自动同步,只靠邮箱和 Face ID 找不回钱包。',
              )}
            />
            <Card
              quiet
              title={t('最终控制权在你手上')}
              text={t(
                '这是非托管钱包。即使平台停止服务,你也可凭恢复码在本机导出 EVM、波场和比特币的私钥。Solana 和 Sui 的密钥还不能导出,那时这两条链上的资产就转不出来了。请务必备份好恢复码。',
              )}
            />
          </>
        )}
      </ScrollView>
    </Screen>
  )
}

/**
 * `quiet` changes only the style of the body text, which lets the first of the three cards stand
 * out from the two below it.
 */
function Card({ title, text, quiet }: { title: string; text: string; quiet?: boolean }) {
  return (
    <View style={[S.card, { gap: 8 }]}>
      <Text style={S.heading}>{title}</Text>
      <Text style={[{ lineHeight: 21 }, quiet ? S.muted : S.text]}>{text}</Text>
    </View>
  )
}
