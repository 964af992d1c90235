import { signMpc } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'
import { ApiError } from '../../api/ApiError'
import { accountsIn } from '../../dapp/requests/messageRisks'
import { FOR_PROGRAMS, isUnreadable, siteOf } from '../../dapp/requests/messages'
import { isSignIn } from '../../links/siteNames'
import { exchangeHost } from '../../platform/settings'
import { OSDEX_CHAIN, req } from './request'
import { holdSession, loadSession, osdexLogout } from './session'

/** The user and the wallet that sign requests to the exchange. */
export type OsdexAuthContext = {
  /** The wallet's EVM address, as its record writes it. */
  address: string
  user: { id: number }
  wallet: Pick<WalletRecord, 'id' | 'addresses'>
}

const RESUME_MS = 8000
const DEFAULT_LIFETIME_S = 86_400

/** The wallet as the key page expects it. */
export const signerOf = ({ user, wallet }: OsdexAuthContext) => ({
  userId: user.id,
  wallet: { id: wallet.id, addresses: wallet.addresses ?? {} },
})

/** Whether a host belongs to the exchange. Its subdomains count as one site. */
const isOwn = (host: string) => siteOf(host) === siteOf(new URL(exchangeHost).hostname)

/** A sign-in message (EIP-4361) that grants no rights to others. */
const SIGN_IN = new RegExp(
  [
    '^(?<site>[\\w.-]+)(:\\d+)? wants you to sign in with your Ethereum account:',
    '(?<account>0x[0-9a-fA-F]{40})',
    '\n?(\n.+\n)?',
    'URI: https?://(?<host>[\\w.-]+)(:\\d+)?(/\\S*)?',
    'Version: 1',
    'Chain ID: \\d+',
    'Nonce: \\w{8,}',
    'Issued At: \\S+(\n(Expiration Time|Not Before|Request ID): \\S*)*(\nResources:(\n- (?!urn:recap:)\\S+)*)?$',
  ].join('\n'),
)

/** Returns the domain names in a text. */
const sitesIn = (text: string) =>
  text
    .split(/[^\p{L}\d.-]+/u)
    .map((word) => word.split('.').filter(Boolean))
    .filter((parts) => parts.length > 1 && /^\p{L}{2,}$/u.test(parts.at(-1) ?? ''))
    .map((parts) => parts.join('.'))

/** Matches a random part. Some services derive keys from a signature under a constant text. */
const FRESH = /\b(?=\w*\d)\w{6,}/

/** Whether a text is only a login at the exchange. The user doesn't see it before the wallet signs it. */
function isLogin(text: string, address: string): boolean {
  if (isSignIn(text)) {
    const { site = '', account, host = '' } = SIGN_IN.exec(text)?.groups ?? {}
    return account?.toLowerCase() === address.toLowerCase() && [site, host].every(isOwn)
  }
  return (
    !isUnreadable(text) &&
    !FOR_PROGRAMS.test(text) &&
    FRESH.test(text.toLowerCase().replaceAll(address.toLowerCase(), '')) &&
    sitesIn(text).every(isOwn) &&
    accountsIn(text, address).length === 0
  )
}

/** Logs in with a signature of the wallet, and returns the token. */
export async function osdexLogin(ctx: OsdexAuthContext): Promise<string> {
  const { address } = ctx
  const issued = await req<{ message?: unknown } | null>('POST', '/auth/nonce', {
    body: { address },
  })
  const message = issued?.message
  if (typeof message !== 'string' || !isLogin(message, address)) {
    throw new Error('交易所的登录内容有误,已拒绝签名')
  }
  const { signature } = await signMpc().call('personalSign', {
    chain: OSDEX_CHAIN,
    message,
    ...signerOf(ctx),
  })
  const answer = await req<{ token?: unknown; expiresIn?: number } | null>('POST', '/auth/verify', {
    body: { address, signature, walletType: 'mpc' },
  })
  const { token, expiresIn } = answer ?? {}
  if (typeof token !== 'string' || !token) throw new Error('交易所没有完成登录,请重试')
  const seconds = expiresIn && expiresIn > 0 ? expiresIn : DEFAULT_LIFETIME_S
  await holdSession({ addr: address.toLowerCase(), token, exp: Date.now() + seconds * 1000 })
  return token
}

/** Returns the token of a valid login. Logs in if there is none. */
export async function osdexEnsureToken(ctx: OsdexAuthContext): Promise<string> {
  const session = await loadSession(ctx.address)
  return session ? session.token : osdexLogin(ctx)
}

/** Whether the address is still logged in. Never asks for a signature. */
export async function osdexResume(address: string): Promise<boolean> {
  if (!(await loadSession(address))) return false
  try {
    await req('GET', '/account/me', { auth: true, timeoutMs: RESUME_MS })
    return true
  } catch (error) {
    if (!(error instanceof ApiError) || error.status !== 401) return true // the exchange couldn't be reached
    await osdexLogout(address)
    return false
  }
}
