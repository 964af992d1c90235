/*
 * Runs the profile, follow and block routes against one service started for the whole file, so
 * both tests share its data and each signs in users of its own. Routes are called through the test
 * client, while the users' first handles are read straight from `server.service.people`.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startService, type TestService } from '../testClient'

let server: TestService
beforeAll(async () => {
  server = await startService()
})
afterAll(() => server.end())

const SOCIAL = '/api/social/v1/social'

test("users can change their own profile, but can't take another user's handle", async () => {
  const [ann, bob] = [server.signIn('ann@example.test'), server.signIn('bob@example.test')]
  // Gives the profile on success and the error code otherwise, so one `expect` can check either
  // outcome.
  const change = async (body: object) => {
    const answer = await server.call('PUT', `${SOCIAL}/profile`, { token: ann.token, body })
    return answer.status === 200 ? answer.body.profile : answer.body.code
  }
  const { handle } = server.service.people.person(bob.userId)
  expect(await change({ handle: 'ann_1', displayName: ' Ann ', bio: 'Diver' })).toMatchObject({
    handle: 'ann_1',
    displayName: 'Ann',
    privacy: { dm: 'all', pnl: 'pct', holdings: 'none' },
  })
  // Null clears the name, while the bio, left out here, stays. Privacy is merged by key, so `pnl`
  // survives a change of `dm`.
  expect(await change({ displayName: null, privacy: { dm: 'off' } })).toMatchObject({
    handle: 'ann_1',
    displayName: null,
    bio: 'Diver',
    privacy: { dm: 'off', pnl: 'pct' },
  })
  // Nobody else can get the old handle, because links would lead to the wrong user. She can take it back
  // herself.
  await change({ handle: 'ann_2' })
  const taken = await server.call('PUT', `${SOCIAL}/profile`, {
    token: bob.token,
    body: { handle: 'ann_1' },
  })
  expect(taken.body.code).toBe(40901)
  expect(await change({ handle: 'ann_1' })).toMatchObject({ handle: 'ann_1' })
  // Nobody can reserve many handles by changing theirs repeatedly.
  for (const nth of [3, 4, 5, 6, 7]) await change({ handle: `ann_${nth}` })
  // Ann passed through `ann_6` on her way to `ann_7`, so unlike `ann_1` above, this handle must be
  // free for Bob.
  const free = { token: bob.token, body: { handle: 'ann_6' } }
  expect((await server.call('PUT', `${SOCIAL}/profile`, free)).status).toBe(200)
  // Bob returns to his first handle, because the first row below expects it to be taken when Ann
  // asks for it.
  await server.call('PUT', `${SOCIAL}/profile`, { token: bob.token, body: { handle } })
  for (const [body, refused] of [
    [{ handle }, 40901],
    [{ handle: 'zelvian_help' }, 40901],
    [{ handle: 'ze1v_ian' }, 40901],
    [{ handle: 'a b' }, 'BAD_HANDLE'],
    [{ privacy: { pnl: 'all' } }, 'BAD_REQUEST'],
    [{ avatarUrl: 'https://tracker.test/a.png' }, 'BAD_AVATAR'],
  ] as const) {
    expect(await change(body)).toBe(refused)
  }
})

test('follows are counted and listed, and end when one user blocks the other', async () => {
  const [cat, dan] = [server.signIn('cat@example.test'), server.signIn('dan@example.test')]
  const { handle } = server.service.people.person(dan.userId)
  const post = (token: string, path: string, body: object) =>
    server.call('POST', `${SOCIAL}/${path}`, { token, body })
  const profile = async () =>
    (await server.call('GET', `${SOCIAL}/profile/${handle}`, { token: cat.token })).body.profile
  const found = async () =>
    (await server.call('GET', `${SOCIAL}/search/users?q=@${handle}`, { token: cat.token })).body
      .users

  await post(cat.token, 'follow', { handle })
  // Following twice must count once.
  await post(cat.token, 'follow', { handle })
  expect(await profile()).toMatchObject({ followerCount: 1, following: true })
  // Sent without a token, as guests may read the list too.
  const followers = await server.call('GET', `${SOCIAL}/profile/${handle}/followers`)
  expect(followers.body.list).toMatchObject([{ userId: cat.userId }])
  expect(await found()).toHaveLength(1)

  const blocked = server.service.people.person(cat.userId).handle
  await post(dan.token, 'block', { handle: blocked })
  expect(await profile()).toMatchObject({ followerCount: 0, following: false })
  expect(await found()).toHaveLength(0)
  // Dan made the block, but it also stops Cat from following him.
  expect((await post(cat.token, 'follow', { handle })).status).toBe(403)
})
