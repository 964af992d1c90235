/*
 * Tests invitations and airdrop payouts over HTTP against one running service. Both tests share
 * its database, so accounts such as Ann's carry over from the first to the second. The second test
 * moves the clock through a season and waits for the periodic settlement to pay.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { startService, type TestService } from '../../testClient'

let server: TestService
beforeAll(async () => {
  server = await startService()
})
// Restores the real clock even when a test fails halfway.
afterEach(() => vi.useRealTimers())
afterAll(() => server.end())

/** Opens an invitation link and returns the browser's cookie. */
async function follow(shareUrl: string) {
  // The cookie is set on the redirect itself, so the redirect must not be followed.
  const answer = await fetch(shareUrl, { redirect: 'manual' })
  expect(answer.headers.get('location')).toMatch(/^\/u\/\w+\?join$/)
  return { cookie: answer.headers.get('set-cookie')?.split(';')[0] ?? '' }
}

const invitationOf = async (token: string) =>
  (await server.call('GET', '/invite/me', { token })).body

test('a sign-up after opening an invitation link counts once for the inviter', async () => {
  const ann = server.signIn('ann@example.com')
  const bob = server.signIn('bob@example.com')
  const { shareUrl } = await invitationOf(ann.token)

  // Bob already had an account.
  await server.call('GET', '/auth/me', { token: bob.token, headers: await follow(shareUrl) })
  // Bob's account is older than his visit, so the visit is used up without counting him.
  expect((await invitationOf(ann.token)).stats.total).toBe(0)

  // Carla and Dan send the same cookie. The first request deletes the visit, so only Carla counts.
  const headers = await follow(shareUrl)
  const carla = server.signIn('carla@example.com')
  await server.call('GET', '/auth/me', { token: carla.token, headers })
  await server.call('GET', '/auth/me', { token: server.signIn('dan@example.com').token, headers })

  // Without the part after the plus sign, these are the inviter's own mailbox and that of a friend
  // who already counts.
  for (const same of ['ann+2@example.com', 'carla+2@example.com']) {
    const visit = { token: server.signIn(same).token, headers: await follow(shareUrl) }
    await server.call('GET', '/auth/me', visit)
  }

  const { body } = await server.call('GET', '/invite/invitees', { token: ann.token })
  expect(body.list.map((invitee: { email: string }) => invitee.email)).toEqual([
    'ca***@example.com',
  ])
  expect((await invitationOf(ann.token)).stats.total).toBe(1)
  expect((await invitationOf(bob.token)).stats.total).toBe(0)
})

test("a season's pool is shared by points and paid once in the background", async () => {
  // Only `Date` is faked, so the timers that drive the settlement keep running.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-05-10T12:00:00Z') })
  const [ann, bob] = [server.signIn('ann@example.com'), server.signIn('bob@example.com')]
  const address = `0x${'a1'.repeat(20)}`
  const wallet = await server.addWallet(ann.token, [{ family: 'EVM', address }])
  // The same address in capitals checks that payouts compare wallets regardless of case.
  const again = [{ family: 'EVM', address: address.toUpperCase().replace('0X', '0x') }]
  await server.addWallet(bob.token, again)
  server.proveWallets()
  // Anybody can list the wallet, but the owner still gets their reward.
  const mallory = server.signIn('mallory@example.com')
  await server.addWallet(mallory.token, again)

  const headers = await follow((await invitationOf(ann.token)).shareUrl)
  await server.call('GET', '/auth/me', { token: server.signIn('eve@example.com').token, headers })
  const join = (code: string, token?: string) =>
    server.call('POST', `/airdrop/seasons/${code}/join`, { token })
  await join('2027-05', mallory.token)
  // One point for joining and one for Eve, who signed up in May.
  expect((await join('2027-05', ann.token)).body.me.points).toBe(2)
  await join('2027-05', bob.token)
  // Bob's second join changes nothing: Mallory, Ann and Bob make three.
  expect((await join('2027-05', bob.token)).body.participants).toBe(3)
  expect((await join('2027-06', ann.token)).status).toBe(409)
  expect((await join('2027-05')).status).toBe(401)

  const usdc = async () => {
    const holdings = await server.service.chains.holdings(wallet)
    const held = holdings.find(({ chain, symbol }) => chain === 'BASE' && symbol === 'USDC')
    return Number(held?.amount ?? 0)
  }
  // Measured before the clock moves, because any later round may pay.
  const before = await usdc()
  // In August, May is no longer among the listed seasons, but settlement finds it through its
  // unpaid participants.
  vi.setSystemTime(new Date('2027-08-02T12:00:00Z'))
  // Four points share 1000 USDC: Ann's two earn 500, Bob's and Mallory's one each 250. The wallet
  // gets only Ann's 500, as it is paid once per season.
  await expect.poll(usdc, { timeout: 20_000 }).toBeCloseTo(before + 500)

  // Back in June, the list holds June, July and May, so May is the ended one.
  vi.setSystemTime(new Date('2027-06-02T12:00:00Z'))
  const lastSeason = async (token?: string) =>
    (await server.call('GET', '/airdrop/seasons', { token })).body.list.find(
      ({ phase }: { phase: string }) => phase === 'ended',
    )
  expect((await lastSeason(ann.token)).me.reward).toBe(500)
  expect((await lastSeason(bob.token)).me.reward).toBeNull() // the wallet already got its reward
  expect((await lastSeason()).me).toBeUndefined()
})
