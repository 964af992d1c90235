/**
 * Times what the service does for an account after years of use, beside the same for a new one. Prints
 * all as JSON.
 */
import { startService } from '../../service/testClient'
import { fillAccount } from './richAccount'
import { compare, timed } from './timing'

const ROUNDS = 30

const questions = {
  'list of chats': '/api/im/v1/im/conversations',
  'page of a history': '/api/consumer/v1/consumer/tx?page=1&pageSize=30',
  'own profile': '/api/social/v1/social/profile',
}

const online = await startService()

async function account(email: string, address: string) {
  const { userId, token } = online.signIn(email)
  await online.addWallet(token, [{ family: 'EVM', address }])
  return { userId, token }
}

const [rich, young] = [
  await account('rich@example.com', '0x52908400098527886E0F7030069857D2E4169EE7'),
  await account('young@example.com', '0xde709f2102306220921060314715629080e2fb77'),
]
fillAccount(online.service.db, rich.userId, '0x52908400098527886E0F7030069857D2E4169EE7')

const time = (path: string, token: string) =>
  timed(async () => {
    const headers = { authorization: `Bearer ${token}` }
    const answer = await fetch(online.service.origin + path, { headers })
    await answer.arrayBuffer()
    if (!answer.ok) throw new Error(`${path}: ${answer.status}`)
  })

const figures = []
for (const [name, path] of Object.entries(questions)) {
  const times = await compare(
    ROUNDS,
    () => time(path, rich.token),
    () => time(path, young.token),
  )
  figures.push({ name, ...times })
}
console.log(JSON.stringify(figures))
await online.end()
process.exit(0)
