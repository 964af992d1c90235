/*
 * Drives the steps of creating or importing a private-key wallet. Creating goes from `pktype`
 * through `pkworking` to `pkseed`, or closes the sheet if there is no phrase to show. Importing
 * goes from `pkimport` to `discover`, which derives and checks the addresses, then to `commit`,
 * directly or after the user has chosen in `pkpick`. Errors are kept in the onboarding flow that
 * is passed in, and `show` sets them together with the step.
 */
import * as Clipboard from 'expo-clipboard'
import { useState } from 'react'
import { Keyboard } from 'react-native'
import { useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { mpcPk } from '../keys/bridge'
import { type ImportSource, useSession, type WalletAddress } from '../session'
import { askToMerge } from './askToMerge'
import { autoSelect } from './autoSelect'
import { humanizeCreateErr } from './humanizeCreateErr'
import { candidateKey, type ImportCandidate } from './importCandidate'
import { kindOfSecret } from './pastedSecret'
import { probeCandidateBalances } from './probeCandidateBalances'
import { type OnboardingFlow, offerRecovery } from './useOnboarding'

/**
 * An import passes through these in order. Creating a wallet stays in `derive`.
 */
export type Phase = 'derive' | 'probe' | 'register'

/**
 * Each step carries the data its screen needs. `addresses` is empty until they have been derived,
 * and `initialSelected` holds keys made by `candidateKey`.
 */
export type KeyStep =
  | { name: 'pktype' }
  | { name: 'pkimport' }
  | { name: 'pkworking'; work: 'create' | 'import'; phase: Phase; addresses: WalletAddress[] }
  | { name: 'pkpick'; candidates: ImportCandidate[]; initialSelected: Set<string> }
  | { name: 'pkseed'; mnemonic: string; walletId?: number }

/** The content of the import form. `chain` is used for private keys only. */
export type ImportDraft = { kind: ImportSource['kind']; chain: 'EVM' | 'SOL'; secret: string }

const emptyDraft: ImportDraft = { kind: 'mnemonic', chain: 'EVM', secret: '' }

/**
 * Looks for error codes inside the message, so text around a code does no harm. Errors without a
 * known code get the general wording for failed wallets.
 */
function importFailure(error: unknown, t: (text: string) => string): string {
  const text = error instanceof Error ? error.message : String(error)
  if (text.includes('INVALID_MNEMONIC')) {
    return t('助记词无效,请检查后重试(通常为 12 或 24 个英文单词)。')
  }
  if (text.includes('INVALID_PRIVATE_KEY')) return t('私钥格式无效,请检查后重试。')
  return humanizeCreateErr(error, t)
}

/** State of creating or importing a private-key wallet. Hidden while `step` is null. */
export function usePrivateKeyWallet(flow: OnboardingFlow) {
  const t = useT()
  // Read once, when the hook mounts: a signed-in user who came to import skips the choice of
  // wallet type.
  const [step, setStep] = useState<KeyStep | null>(() => {
    const { user, onboardingMode } = useSession.getState()
    return user && onboardingMode === 'import' ? { name: 'pkimport' } : null
  })
  // Holds the secret until the import has succeeded, because `commit` reads it again after
  // `discover`.
  const [draft, setDraft] = useState(emptyDraft)

  // Replaces the error on every change of step, so an old message can't stay on a new screen.
  function show(next: KeyStep | null, error = '') {
    flow.setError(error)
    setStep(next)
  }

  /** Returns to the previous step, or to the sign-in form if the user is signed out. */
  function close(error = '') {
    if (!useSession.getState().user) flow.setStep('sign-in')
    show(null, error)
  }

  async function create() {
    const { user, createLocalWallet } = useSession.getState()
    if (!user) return close(t('需要先登录'))
    show({ name: 'pkworking', work: 'create', phase: 'derive', addresses: [] })
    try {
      const { mnemonic, walletId } = await createLocalWallet()
      // The sheet has to stay open while there is a phrase to write down.
      if (mnemonic) show({ name: 'pkseed', mnemonic, walletId })
      else flow.close()
    } catch (err) {
      // `offerRecovery` opens its own dialog if it returns true, so the form shows no second
      // message.
      show({ name: 'pktype' }, offerRecovery(err, t) ? '' : humanizeCreateErr(err, t))
    }
  }

  // Leaves out `chain` for a phrase, whose addresses can lie on several chains.
  const source = (): ImportSource => {
    const { kind, chain } = draft
    const secret = draft.secret.trim()
    return kind === 'mnemonic' ? { kind, secret } : { kind, secret, chain }
  }

  async function discover() {
    const { user, importDiscover } = useSession.getState()
    if (!user) return close(t('需要先登录'))
    Keyboard.dismiss()
    show({ name: 'pkworking', work: 'import', phase: 'derive', addresses: [] })
    try {
      const addresses = await importDiscover(source())
      // An empty list is reported with the same words as an invalid private key, through
      // `importFailure` in the `catch` below.
      if (addresses.length === 0) throw new Error('INVALID_PRIVATE_KEY')
      show({ name: 'pkworking', work: 'import', phase: 'probe', addresses })
      // The addresses may have been imported before, here or on another phone. Reload the list to avoid a
      // duplicate.
      const [candidates] = await Promise.all([
        probeCandidateBalances(addresses),
        useSession.getState().loadWallet(),
      ])
      const { selected, ambiguous } = autoSelect(candidates)
      if (ambiguous) {
        // The user can still change this choice; it only sets what is ticked at first.
        const initialSelected = new Set(selected.map(candidateKey))
        show({ name: 'pkpick', candidates, initialSelected })
      } else {
        // Not awaited, as `commit` catches its own errors and shows them.
        void commit(selected, addresses)
      }
    } catch (err) {
      show({ name: 'pkimport' }, importFailure(err, t))
    }
  }

  /** Imports the selected addresses into the matching wallet, or as a new one. */
  async function commit(selected: ImportCandidate[], addresses: WalletAddress[]) {
    show({ name: 'pkworking', work: 'import', phase: 'register', addresses })
    try {
      // Asks for a wallet that matches the selection before anything is stored.
      const target = await mpcPk.call('importTarget', { ...source(), selected })
      // There are three outcomes: a whole match joins without a question, otherwise the user's
      // answer decides, and null means that the user cancelled. Without a target nobody is asked.
      const joins = target && (target.isWhole || (await askToMerge(target, t)))
      // Returns to the form with the draft intact, so the user needn't enter the secret again.
      if (target && joins === null) return show({ name: 'pkimport' })
      // If the user declines to merge, the id is undefined and the addresses become a new wallet.
      const mergeWalletId = joins ? target?.walletId : undefined
      await useSession.getState().importCommit({ ...source(), selected, mergeWalletId })
      // Runs after the import has succeeded. After a failure the draft stays, so that the user can
      // try again.
      setDraft(emptyDraft)
      // The secret was probably pasted, so clear the clipboard. Some systems don't allow that.
      await Clipboard.setStringAsync('').catch(() => {})
      flow.close()
    } catch (err) {
      show({ name: 'pkimport' }, humanizeCreateErr(err, t))
    }
  }

  async function finishBackup() {
    const { clearSeedPending, closeOnboarding } = useSession.getState()
    // The pending mark is removed before the sheet closes. If that fails, the sheet stays open.
    if (step?.name === 'pkseed' && step.walletId) await clearSeedPending(step.walletId)
    closeOnboarding()
  }

  return {
    step,
    draft,
    // The detected kind is spread last and wins over the current choice: 88 Base58 characters
    // pasted as a phrase switch the form to a Solana private key. Changes without a secret, or
    // with one that isn't recognised, leave kind and chain as given.
    change(fields: Partial<ImportDraft>) {
      flow.setError('')
      setDraft((current) => ({ ...current, ...fields, ...kindOfSecret(fields.secret ?? '') }))
    },
    open: () => show({ name: 'pktype' }),
    leave: () => close(),
    create,
    openImport() {
      // Drops an earlier secret but keeps the kind and chain that were chosen.
      setDraft((current) => ({ ...current, secret: '' }))
      show({ name: 'pkimport' })
    },
    // Unlike `openImport`, keeps the secret.
    backToImport: () => show({ name: 'pkimport' }),
    discover,
    commit,
    finishBackup,
  }
}

export type PrivateKeyFlow = ReturnType<typeof usePrivateKeyWallet>

/** Asks for confirmation before hiding a phrase that the user hasn't written down. */
export async function confirmLaterBackup(t: (text: string) => string, close: () => void) {
  const message = t(
    '钱包已创建,但助记词还没有备份。现在关闭的话,之后可以在「钱包管理」里继续备份;备份完成前建议不要存入资产。',
  )
  const options = { style: 'destructive', no: t('继续备份') } as const
  // `close` runs only if the user chooses to back up later; otherwise the phrase stays on the
  // screen.
  if (await askToConfirm(t('助记词还没有备份'), message, t('稍后备份'), options)) close()
}
