/*
 * Looks up one wallet in the session by the route's `walletId` and builds a summary card and a
 * list of rows from it. Renaming happens in a dialog on this screen, controlled by a local flag.
 * The other rows navigate on and pass only the id, so the next screen has to find the wallet
 * itself.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { ScrollView, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { Screen } from '../../ui/headers'
import { Row, Rows } from '../../ui/rows'
import { Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'
import { useSession } from '../session'
import { RenameDialog } from './RenameDialog'

/** Settings of one wallet: name, keys and backup of the recovery phrase. */
export function WalletSettings() {
  const t = useT()
  const { navigate } = useNavigation()
  const { walletId } = useParams('WalletSettings')
  // Gives undefined if the list has no such id. The screen still renders then, with the generic
  // label and the id from the route.
  const wallet = useSession(({ wallets }) => wallets.find(({ id }) => id === walletId))
  // The dialog is mounted only while this is true, so each opening starts with fresh state and the
  // current label.
  const [renaming, setRenaming] = useState(false)
  // False for a missing wallet too. When true, TypeScript knows that `wallet` exists, so the
  // backup row reads it without `?.`.
  const isPrivateKey = wallet?.scheme === 'privatekey'

  return (
    <Screen title={t('钱包设置')}>
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        <View style={S.card}>
          <Text style={{ fontFamily: ff.bold, fontSize: 18, color: color.text }}>
            {wallet?.label || t('钱包')}
          </Text>
          <Text style={{ fontSize: 13, color: color.muted, marginTop: 4 }}>
            {`#${walletId} · ${t(isPrivateKey ? '私钥钱包' : 'MPC 钱包')}`}
          </Text>
        </View>

        <Rows>
          <Row title={t('重命名')} onPress={() => setRenaming(true)} />
          <Row
            title={t('安全与备份')}
            note={t(
              isPrivateKey
                ? '查看/导出私钥,可导入 MetaMask、Phantom 等'
                : '查看/导出私钥,可导入 MetaMask、TronLink 等',
            )}
            onPress={() => navigate('SecurityCenter', { walletId })}
          />
          {isPrivateKey && wallet.seedBackupPending && (
            <Row
              title={t('备份助记词')}
              urgent
              note={t('首次备份:离线抄写助记词')}
              onPress={() => navigate('SeedBackup', { walletId })}
            />
          )}
        </Rows>
      </ScrollView>
      {renaming && (
        <RenameDialog
          walletId={walletId}
          name={wallet?.label ?? ''}
          onClose={() => setRenaming(false)}
        />
      )}
    </Screen>
  )
}
