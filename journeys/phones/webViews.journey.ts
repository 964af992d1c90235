/*
 * Runs two journeys against one shared service: signing up in a web view that is too old, and
 * opening a DApp whose page keeps trying to leave for another address. For the second, two local
 * servers play the sites, and a banner leads the phones to the first one. The server handler and
 * the test share the list of held responses, so the test decides when the second navigation
 * begins.
 */
import { once } from 'node:events'
import { createServer, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { NativePhone } from './NativePhone'
import { startPhones } from './startPhones'

const { world, phones } = startPhones()

test('signing up with an outdated web view asks for its update', async () => {
  // Dave is not in `phones`, so the check after each test that no phone has errors doesn't fail on
  // the error expected here. For the same reason, the test must end this phone itself.
  const dave = new NativePhone(world, 'android')
  dave.device.userAgent = 'Mozilla/5.0 (Linux; Android 7.0) Chrome/89.0.4389.90'
  dave.start()
  await dave.tap('home-sign-up')
  await expect.poll(() => dave.errors.join()).toContain('Android System WebView')
  await dave.end()
})

test('the DApp browser shows the address of the visible page, not of one that is loading', async () => {
  const pageFor = (next: string) => `<script>
    location = '${next}/nowhere'
    setTimeout(async () => {
      location = await (await fetch('/stayed')).text()
    }, 500)
  </script>`
  const heldResponses: ServerResponse[] = []
  const redirectingSite = createServer(({ url }, response) => {
    if (url === '/stayed') heldResponses.push(response)
    else response.end(pageFor(next))
  })
  /** A page that runs no scripts and never finishes loading. */
  const stalledSite = createServer(({ url }, response) => {
    // A browser that gets a 204 stays on its current page, so this navigation starts but never
    // replaces what is visible.
    if (url === '/nowhere') return void response.writeHead(204).end()
    response.writeHead(200, { 'content-type': 'text/html', 'content-security-policy': 'sandbox' })
    response.write('Sign in')
  })
  const addressOf = async (server: Server) => {
    await once(server.listen(0, '127.0.0.1'), 'listening')
    return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  }
  const address = await addressOf(redirectingSite)
  const next = await addressOf(stalledSite)
  const banner = { id: 1, imageUrl: '', linkType: 'dapp', linkValue: address }
  await world.dev('set', { key: 'banners', value: [banner] })
  for (const phone of phones) {
    await phone.restart()
    await phone.tap('banner-1')
    await phone.tap('Open anyway')
  }
  await expect.poll(() => heldResponses.length).toBe(phones.length)
  for (const phone of phones) await phone.sees(address)

  // The page now goes to the root of the stalled site. Its headers and first text arrive, so it
  // becomes the visible page although it never finishes loading.
  for (const response of heldResponses) response.end(next)
  for (const phone of phones) await expect.poll(() => phone.text()).not.toContain(address)
  // The stalled responses never end, and their open connections would keep the server from
  // closing.
  stalledSite.closeAllConnections()
  for (const server of [redirectingSite, stalledSite]) server.close()
})
