import { Gas } from '../api/wallet'

/** The authorisation under which the service pays the network fee. Nothing: then the user pays. */
export async function authorizeGas(
  request: Parameters<typeof Gas.authorize>[0],
): Promise<string | undefined> {
  try {
    const answer = await Gas.authorize(request)
    return answer?.ok ? answer.authorizeId : undefined
  } catch {
    return undefined
  }
}
