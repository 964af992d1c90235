import type { Phone } from './harness'

/** Starts the app anew and learns to call the service in the name of who is signed in there. */
export async function signedIn(phone: Phone) {
  const [request] = await Promise.all([
    phone.page.waitForRequest((sent) => Boolean(sent.headers().authorization)),
    phone.page.reload(),
  ])
  const headers = {
    'content-type': 'application/json',
    authorization: request.headers().authorization ?? '',
  }
  const ask = async (path: string, body?: object, method = body ? 'POST' : 'GET') => {
    const init = { method, headers, body: body && JSON.stringify(body) }
    return (await fetch(`${phone.world.origin}/api/${path}`, init)).json()
  }
  const { user } = await ask('consumer/v1/consumer/auth/me')
  return { ask, userId: user.id as number }
}
