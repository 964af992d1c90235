/*
 * Registers the account-related routes by calling each feature's setup function once with the
 * shared service. Some setups also take the developer settings, and `news` goes to both
 * transactions and transfer notices, so the two share one object.
 */
import type { Service } from '../context'
import type { DevSettings } from '../dev/settings'
import { discover } from '../trade/token/discover'
import { addressCheck } from './addressCheck'
import { balances } from './balances'
import { chainList } from './chainList'
import { clientConfig } from './clientConfig'
import { collectibles } from './collectibles/collectibles'
import { contacts } from './contacts'
import { content } from './content'
import { gas } from './gas'
import { market } from './market'
import { inbox, type Notices } from './notices'
import { preferences } from './preferences'
import { rpcDetect } from './rpcDetect'
import { tokens } from './tokens'
import { transactions } from './transactions'
import { transferNotices } from './transferNotices'

/** Routes about an account, except sign-in and keys. */
export function consumer(service: Service, settings: DevSettings, news: Notices) {
  inbox(service)
  preferences(service)
  contacts(service)
  market(service)
  discover(service)
  // `tokens` runs before `balances`, because its result is the second argument. Moving it to a
  // separate later call would leave `balances` without it.
  balances(service, tokens(service))
  collectibles(service, settings)
  transactions(service, settings, news)
  transferNotices(service, settings, news)
  gas(service, settings)
  addressCheck(service, settings)
  clientConfig(service, settings)
  chainList(service)
  rpcDetect(service)
  content(service, settings)
}
