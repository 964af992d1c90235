/*
 * Finds former accounts with the user's address in the list cached on this phone and offers their
 * private-key wallets to the current account. walletsHere keeps the wallets with complete keys,
 * agrees asks the user, and mpcPk adopts them before the session reloads its wallets. The session
 * can change during these waits, so it is read anew through a function.
 */
import { fmtT, joinList, translate, useI18n } from '../i18n/i18n'
import { Alert } from '../platform/alert'
import { readCache, writeCache } from '../platform/cache'
import { mpcPk } from './keys/bridge'
import { cacheKey } from './sessionCache'
import type { SessionState, SessionUser, WalletRecord } from './sessionState'

/**
 * An address that has another account now had the former one deleted, on another phone: the keys of its
 * private-key wallets still lie here, and maybe nowhere else. They go on in the new account.
 */
export async function offerLeftWallets(
  { id: userId, email }: SessionUser,
  session: () => SessionState,
): Promise<void> {
  const own = { userId, email: email.toLowerCase() }
  const known = (await readCache<(typeof own)[]>(cacheKey.accountsHere)) ?? []
  // Leaving out the own ID first replaces its entry, for example after a change of address. Former
  // accounts stay listed, so a later call can offer their wallets again.
  const others = known.filter((one) => one.userId !== userId)
  await writeCache(cacheKey.accountsHere, [...others, own])
  for (const { userId: formerId } of others.filter((one) => one.email === own.email)) {
    const wallets = await walletsHere(formerId)
    const isStillThere = () => session().user?.id === userId
    if (wallets.length === 0 || !isStillThere() || !(await agrees(wallets))) continue
    const { adopted } = await mpcPk.call('adoptWallets', { userId, formerId, wallets })
    // The next steps change the session, which may belong to another user by now.
    if (!isStillThere()) return
    const { seedPending, markSeedPending, loadWallet } = session()
    // A wallet whose seed is still pending keeps this mark under its new ID.
    for (const { from, to } of adopted) if (seedPending.includes(from)) await markSeedPending(to)
    await loadWallet()
  }
}

async function walletsHere(userId: number) {
  const listed = (await readCache<WalletRecord[]>(cacheKey.wallets(userId))) ?? []
  const here: { id: number; label: string }[] = []
  for (const { id, label, scheme } of listed) {
    if (scheme !== 'privatekey') continue
    // The cached list can name wallets whose keys aren't on this phone; those are not offered.
    const { complete } = await mpcPk.call('hasLocalShares', { userId, walletId: Number(id) })
    if (complete) here.push({ id: Number(id), label })
  }
  return here
}

/**
 * Resolves to true only for the add button. Dismissing the dialog counts as later, so the caller
 * never waits forever.
 */
const agrees = (wallets: { label: string }[]) =>
  new Promise<boolean>((answer) => {
    // Hooks don't work outside components, so the language is read from the store when the
    // question is asked.
    const t = (text: string) => translate(useI18n.getState().lang, text)
    const question = t(
      '你之前的账号已删除,但它的私钥钱包还在这台手机上:{wallets}。要加到现在的账号吗?',
    )
    Alert.alert(
      t('这台手机上还有你的钱包'),
      fmtT(question, { wallets: joinList(wallets.map(({ label }) => label)) }),
      [
        { text: t('稍后'), style: 'cancel', onPress: () => answer(false) },
        { text: t('添加'), onPress: () => answer(true) },
      ],
      { cancelable: true, onDismiss: () => answer(false) },
    )
  })
