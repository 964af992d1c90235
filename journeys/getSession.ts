import type { Phone } from './harness'

/** Reloads the app to read its session token. Returns a function that calls the API with it. */
export async function getSession(phone: Phone) {
  const [request] = await Promise.all([
    phone.page.waitForRequest((sent) => Boolean(sent.headers().authorization)),
    phone.page.reload(),
  ])
  const headers = {
    'content-type': 'application/json',
    authorization: request.headers().authorization ?? '',
  }
  const callApi = async (path: string, body?: object, method = body ? 'POST' : 'GET') => {
    const init = { method, headers, body: body && JSON.stringify(body) }
    return (await fetch(`${phone.world.origin}/api/${path}`, init)).json()
  }
  const { user } = await callApi('consumer/v1/consumer/auth/me')
  return { callApi, userId: user.id as number }
}
