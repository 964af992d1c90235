import type { FastifyRequest } from 'fastify'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { BASE } from '../../wallet/base'
import { campaigns, type Wish } from './campaigns'
import { CHAIN, DECIMALS, potAddress, usdt } from './escrow'
import { payouts } from './payouts'
import { socialGates } from './socialGates'

/** How long a reported payment may take to reach a block while the app waits. */
const PATIENCE_MS = 12_000

type Named = { Params: { code: string } }

/** Red packets that anybody can claim through a link. */
export function hongbao(service: Service) {
  const { app, accounts } = service
  const social = socialGates(service)
  const { find, create, claim, describe, createdBy } = campaigns(service, social)
  const { open } = payouts(service)
  const path = `${BASE}/hongbao`

  const userOf = (request: FastifyRequest) => accounts.session(request).userId

  function named(code: string) {
    const campaign = find(code)
    if (!campaign) throw new ServiceError(404, '红包不存在或已失效', 'NO_CAMPAIGN')
    return campaign
  }

  app.post<{ Body: Wish }>(path, (request) => {
    const created = create(userOf(request), request.body ?? {})
    if ('ok' in created) return created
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

  // What counts is the pot's own history, not the hash that the app reports.
  app.post<Named>(`${path}/:code/fund`, async (request) => {
    const campaign = named(request.params.code)
    if (campaign.creator_id !== userOf(request)) return { ok: false, reason: 'wrong_sender' }
    const deadline = Date.now() + PATIENCE_MS
    while (!(await open(campaign))) {
      if (Date.now() > deadline) return { ok: false, reason: 'no_matching_transfer' }
      await new Promise((resolve) => setTimeout(resolve, 300))
    }
    return { ok: true }
  })

  app.get<Named>(`${path}/:code`, (request) => {
    const campaign = find(request.params.code)
    // Links are open to everybody.
    const userId = request.headers.authorization ? userOf(request) : null
    return campaign ? describe(campaign, userId) : { ok: false }
  })

  app.post<Named>(`${path}/:code/claim`, (request) =>
    claim(named(request.params.code), userOf(request)),
  )

  app.get(`${path}/mine`, (request) => {
    const userId = userOf(request)
    return { list: createdBy(userId).map((campaign) => describe(campaign, userId)) }
  })

  app.post<Named & { Body: { handle?: string } }>(`${path}/:code/verify/twitter`, (request) =>
    social.verifyX(named(request.params.code), userOf(request), String(request.body?.handle)),
  )
  app.post<Named>(`${path}/:code/verify/telegram/start`, (request) =>
    social.startTelegram(named(request.params.code), userOf(request)),
  )
  app.get<{ Querystring: { token?: string } }>(`${path}/verify/telegram/status`, (request) =>
    social.telegramStatus(userOf(request), String(request.query.token)),
  )
  app.post(`${path}/tg-check`, (request) => {
    userOf(request)
    return {
      ok: false,
      reason: 'local',
      message: '本地服务无法查询 Telegram,请自行确认机器人已在群',
    }
  })
}
