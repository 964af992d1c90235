/*
 * Registers the HTTP routes for campaigns and connects them to the code that does the work. A
 * handler finds the user by session and the campaign by code, then passes both on; rules about
 * claiming and conditions lie elsewhere. Refusals are ordinary answers with `ok: false`, while an
 * unknown code is a 404 in the routes that use `campaignOf`.
 */
import type { FastifyRequest } from 'fastify'
import { wait } from '../../../src/platform/durations'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { id, maybe, text } from '../../fields'
import { takes } from '../../requests'
import { BASE } from '../../wallet/base'
import { campaigns, wish } from './campaigns'
import { CHAIN, DECIMALS, potAddress, pots, usdt } from './pots'
import { socialGates } from './socialGates'

/** How long the request waits for the chain to confirm a reported payment. */
const CONFIRMATION_TIMEOUT_MS = 12_000

const code = text(20)
const named = takes({ params: { code } })

/** Red packets that everybody can claim through a link. */
export function hongbao(service: Service) {
  const { app, accounts } = service
  const social = socialGates(service)
  const money = pots(service)
  const { find, create, claim, describe, createdBy } = campaigns(service, social, money)
  const path = `${BASE}/hongbao`

  const userOf = (request: FastifyRequest) => accounts.session(request).userId

  // For routes that can't go on without a campaign. The public view uses `find` instead and
  // answers an unknown code with `ok: false`.
  function campaignOf(code: string) {
    const campaign = find(code)
    if (!campaign) throw new ServiceError(404, '红包不存在或已失效', 'NO_CAMPAIGN')
    return campaign
  }

  app.post(path, takes({ body: wish }), (request) => {
    const created = create(userOf(request), request.body)
    if ('ok' in created) return created
    // The campaign is stored but unpaid at this point. These fields tell the app which token to
    // send, and to which address.
    return {
      ok: true,
      code: created.code,
      chain: CHAIN,
      token: 'USDT',
      tokenContract: usdt,
      tokenDecimals: DECIMALS,
      escrowAddress: potAddress(created.code),
    }
  })

  // Checks the payments into the pot and ignores the reported hash.
  app.post(`${path}/:code/fund`, named, async (request) => {
    const { code, creator_id } = campaignOf(request.params.code)
    // Being the creator is what counts here, not which wallet paid.
    if (creator_id !== userOf(request)) return { ok: false, reason: 'wrong_sender' }
    const deadline = Date.now() + CONFIRMATION_TIMEOUT_MS
    // Reads the row again each time, because the payer is recorded in the background. Running out
    // of time changes nothing in the campaign: it can still open later, and the app can ask again.
    while (!campaignOf(code).payer) {
      if (Date.now() > deadline) return { ok: false, reason: 'no_matching_transfer' }
      await wait(300)
    }
    return { ok: true }
  })

  app.get(`${path}/:code`, named, (request) => {
    const campaign = find(request.params.code)
    // Links also work without signing in.
    const userId = request.headers.authorization ? userOf(request) : null
    return campaign ? describe(campaign, userId) : { ok: false }
  })

  const claiming = takes({ params: { code }, body: { walletId: maybe(id) } })
  app.post(`${path}/:code/claim`, claiming, (request) =>
    claim(campaignOf(request.params.code), userOf(request), request.body.walletId),
  )

  // Fastify prefers a fixed path to one with a parameter, so this isn't taken for a campaign with
  // the code "mine".
  app.get(`${path}/mine`, (request) => {
    const userId = userOf(request)
    return { list: createdBy(userId).map((campaign) => describe(campaign, userId)) }
  })

  const handle = takes({ params: { code }, body: { handle: text() } })
  app.post(`${path}/:code/verify/twitter`, handle, (request) =>
    social.verifyX(campaignOf(request.params.code), userOf(request), request.body.handle),
  )
  app.post(`${path}/:code/verify/telegram/start`, named, (request) =>
    social.startTelegram(campaignOf(request.params.code), userOf(request)),
  )
  app.get(`${path}/verify/telegram/status`, takes({ query: { token: text() } }), (request) =>
    social.telegramStatus(userOf(request), request.query.token),
  )
  app.post(`${path}/tg-check`, (request) => {
    // Called for the session check alone; the answer is the same for all users.
    userOf(request)
    return {
      ok: false,
      reason: 'local',
      message: '本地服务无法查询 Telegram,请自行确认机器人已在群',
    }
  })

  // Reports the money held in campaigns to the service under this name.
  service.money.add('campaigns', money.heldUsd)
}
