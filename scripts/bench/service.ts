/**
 * Measures the service's response times for an account after years of use. The reference is a new
 * account. Prints the results as JSON.
 */
import { startService } from '../../service/testClient'
import { fillAccount } from './richAccount'
import { compare, timed } from './timing'

/**
 * Each round times both accounts' requests.
 */
const ROUNDS = 30

const requests = {
  'list of chats': '/api/im/v1/im/conversations',
  'page of a history': '/api/consumer/v1/consumer/tx?page=1&pageSize=30',
  'own profile': '/api/social/v1/social/profile',
}

const server = await startService()

/**
 * Signs in and registers the address as the account's EVM wallet.
 */
async function account(email: string, address: string) {
  const { userId, token } = server.signIn(email)
  await server.addWallet(token, [{ family: 'EVM', address }])
  return { userId, token }
}

const [oldAccount, newAccount] = [
  await account('rich@example.com', '0x52908400098527886E0F7030069857D2E4169EE7'),
  await account('young@example.com', '0xde709f2102306220921060314715629080e2fb77'),
]
// Runs after the wallet was added, because it updates that address's existing row, and uses the
// same address so that holdings and transactions belong to this account. The other account stays
// empty.
fillAccount(server.service.db, oldAccount.userId, '0x52908400098527886E0F7030069857D2E4169EE7')

const time = (path: string, token: string) =>
  timed(async () => {
    const headers = { authorization: `Bearer ${token}` }
    const response = await fetch(server.service.origin + path, { headers })
    // The response resolves once the headers arrive; reading the body includes the rest of the
    // transfer in the time.
    await response.arrayBuffer()
    // Stops the run, since a quick error response would otherwise count as a fast result.
    if (!response.ok) throw new Error(`${path}: ${response.status}`)
  })

const results = []
for (const [name, path] of Object.entries(requests)) {
  // Both requests use the same path, so only the account behind the token differs.
  const times = await compare(
    ROUNDS,
    () => time(path, oldAccount.token),
    () => time(path, newAccount.token),
  )
  results.push({ name, ...times })
}
console.log(JSON.stringify(results))
await server.end()
process.exit(0)
