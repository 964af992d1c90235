/**
 * Times what the service does for an account after years of use, beside the same for a new one. Prints
 * all as JSON.
 */
import { startService } from '../../service/testClient'
import { fillAccount } from './richAccount'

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

async function time(path: string, token: string): Promise<number> {
  const start = performance.now()
  const answer = await fetch(online.service.origin + path, {
    headers: { authorization: `Bearer ${token}` },
  })
  await answer.arrayBuffer()
  if (!answer.ok) throw new Error(`${path}: ${answer.status}`)
  return performance.now() - start
}

const figures = []
for (const [name, path] of Object.entries(questions)) {
  const times = { measured: [] as number[], reference: [] as number[] }
  // In turns, so that whatever else this machine does slows both alike.
  for (let round = 0; round < ROUNDS; round += 1) {
    times.measured.push(await time(path, rich.token))
    times.reference.push(await time(path, young.token))
  }
  figures.push({
    name,
    measured: Math.min(...times.measured),
    reference: Math.min(...times.reference),
  })
}
console.log(JSON.stringify(figures))
await online.end()
process.exit(0)
