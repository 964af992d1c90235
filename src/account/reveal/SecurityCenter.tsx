/*
 * Lets the user open one of two secret views from a menu: the recovery phrase or the private keys.
 * The current page is local state, so leaving a secret view returns to the menu, and leaving the
 * menu calls goBack. The phrase passes from exportPhrase through useReveal to ShownPhrase.
 * Returning to the menu unmounts SeedView, which drops the phrase held in its state.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { MenuRow } from '../../ui/MenuRow'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { ShownPhrase } from '../seed/SeedBackupFlow'
import { useSession } from '../session'
import { AccountSheet, cardText, ResultCard } from '../sheetKit'
import { exportPhrase } from './exportPhrase'
import { KeysView } from './KeysView'
import { Loading, RevealGate } from './revealKit'
import { useReveal } from './useReveal'

type Page = 'menu' | 'seed' | 'keys'

/** Shows the recovery phrase and private keys of a wallet, until the user leaves the view. */
export function SecurityCenter() {
  const t = useT()
  const { goBack } = useNavigation()
  const { walletId } = useParams('SecurityCenter')
  // The scheme is undefined while no listed wallet has this ID. The menu then offers no phrase,
  // and KeysView gets needsCode as false.
  const scheme = useSession(({ wallets }) => wallets.find(({ id }) => id === walletId)?.scheme)
  const [view, setView] = useState<Page>('menu')

  const content = () => {
    switch (view) {
      case 'menu':
        // A wallet can pass this test and still have no phrase. exportPhrase then throws the
        // singleKey text, which SeedView shows as an error.
        return <Menu hasPhrase={scheme === 'privatekey'} onOpen={setView} />
      case 'seed':
        return <SeedView walletId={walletId} onDone={() => setView('menu')} />
      case 'keys':
        return <KeysView walletId={walletId} needsCode={scheme === 'dkls23_2of3'} />
    }
  }

  return (
    <AccountSheet
      title={t('安全与备份')}
      leaveText={view === 'menu' ? t('关闭') : undefined}
      onLeave={view === 'menu' ? goBack : () => setView('menu')}
    >
      {content()}
    </AccountSheet>
  )
}

function Menu({ hasPhrase, onOpen }: { hasPhrase: boolean; onOpen: (view: Page) => void }) {
  const t = useT()
  return (
    <View style={S.card}>
      <Text style={cardText.hint}>
        {t(
          hasPhrase
            ? '在这里查看你的助记词和私钥。请在无人偷窥的环境下操作。'
            : '在这里查看/导出各链私钥。请在无人偷窥的环境下操作。',
        )}
      </Text>
      {hasPhrase && (
        <MenuRow
          icon="copy"
          title={t('查看助记词')}
          subtitle={t('恢复整个钱包的唯一凭证,请离线抄写保存')}
          onPress={() => onOpen('seed')}
          testID="reveal-phrase"
        />
      )}
      <MenuRow
        icon="shield"
        title={t('查看/导出私钥')}
        subtitle={t(
          hasPhrase
            ? '按各条链导出私钥,可导入 MetaMask、Phantom 等其他钱包'
            : '按各条链导出私钥,可导入 MetaMask、TronLink 等其他钱包',
        )}
        onPress={() => onOpen('keys')}
        testID="reveal-keys"
      />
    </View>
  )
}

function SeedView({ walletId, onDone }: { walletId: number; onDone: () => void }) {
  const t = useT()
  // Nothing is exported on mount: the state stays idle until RevealGate calls reveal. The two
  // texts become error messages, which useReveal passes through localizeMsg.
  const { state, reveal } = useReveal(
    () =>
      exportPhrase(walletId, {
        singleKey: '该钱包由单个私钥导入,没有助记词。请到「查看/导出私钥」保存私钥。',
        otherDevice: '本机没有该钱包的私钥。请先用它的助记词或私钥重新导入。',
      }),
    '操作失败,请重试。',
  )

  switch (state.status) {
    case 'idle':
      return <RevealGate title={t('查看助记词')} onReveal={reveal} />
    case 'loading':
      return <Loading />
    case 'error':
      // Pressing the card runs the whole export again. useReveal numbers the requests, so an older
      // one that ends late can't replace the newer result.
      return <ResultCard title={t('无法查看')} text={state.reason} onPress={reveal} />
    case 'ready':
      return <ShownPhrase mnemonic={state.secret} onDone={onDone} />
  }
}
