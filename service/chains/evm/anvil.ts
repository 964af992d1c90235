import { spawn } from 'node:child_process'
import { createRequire } from 'node:module'
import { concurrencyLimit } from '../../../src/platform/concurrencyLimit'

export type RpcAnswer = { result?: unknown; error?: { code: number; message: string } }

/** Limits the connections to one node. Further requests are queued. */
const MAX_CONNECTIONS = 32

export type Anvil = {
  url: string
  /** Returns the node's response, which may be an error. */
  ask(method: string, params?: unknown): Promise<RpcAnswer>
  /**
   * Like `ask`, but for requests by apps and sites. They have their own queue, so that they don't
   * delay the service.
   */
  serve(method: string, params?: unknown): Promise<RpcAnswer>
  /** Returns the result. Throws if the node returns an error. */
  call<Result>(method: string, params?: unknown): Promise<Result>
  stop(): void
  /** Resolves when the process has ended for any reason. */
  gone: Promise<void>
}

function binary(): string {
  const machine = process.arch === 'x64' ? 'amd64' : process.arch
  const file = process.platform === 'win32' ? 'anvil.exe' : 'anvil'
  return createRequire(import.meta.url).resolve(
    `@foundry-rs/anvil-${process.platform}-${machine}/bin/${file}`,
  )
}

/**
 * Runs a command that ends together with this process, even if this one is killed: the shell reads
 * from a pipe that we keep open, and kills the command when the pipe is closed.
 */
const RUN_WITH_PARENT = `
  exec 3<&0
  "$0" "$@" 3<&- & node=$!
  { read -r _ <&3; kill $node; } & guard=$!
  wait $node
  kill $guard`

function launch(command: string, args: string[]) {
  if (process.platform === 'win32') return spawn(command, args, { stdio: 'pipe' })
  // Has its own process group, so that Ctrl-C only reaches the service, which then stops its nodes.
  return spawn('/bin/sh', ['-c', RUN_WITH_PARENT, command, ...args], {
    stdio: 'pipe',
    detached: true,
  })
}

/** Starts an EVM node that only mines on request and has no accounts of its own. */
export async function startAnvil(chainId: number, baseFee: bigint): Promise<Anvil> {
  const child = launch(binary(), [
    ...['--chain-id', String(chainId), '--base-fee', String(baseFee), '--port', '0'],
    ...['--accounts', '0', '--no-mining', '--no-cors', '--disable-min-priority-fee'],
  ])
  let ended = false
  const gone = new Promise<void>((done) => {
    const end = () => {
      ended = true
      done()
    }
    child.once('error', end)
    child.once('exit', end)
  })
  child.stdin.on('error', () => undefined) // the node has already ended
  const stop = () => {
    child.stdin.destroy()
    if (process.platform === 'win32') child.kill()
  }
  void gone.then(stop)

  const port = await new Promise<string>((found, failed) => {
    let output = ''
    const look = (chunk: Buffer) => {
      output += chunk
      const listening = /Listening on [\d.]+:(\d+)/.exec(output)
      if (!listening?.[1]) return
      child.stdout.off('data', look)
      child.stdout.resume() // a full pipe would block the node
      found(listening[1])
    }
    child.stdout.on('data', look)
    child.stderr.on('data', (chunk: Buffer) => {
      if (output.length < 10_000) output += chunk
    })
    void gone.then(() => failed(new Error(`The node of chain ${chainId} ended: ${output}`)))
  })

  const url = `http://127.0.0.1:${port}`
  const [own, external] = [concurrencyLimit(MAX_CONNECTIONS), concurrencyLimit(MAX_CONNECTIONS)]
  const ask: Anvil['ask'] = (method, params = []) => own(() => send(method, params))
  async function send(method: string, params: unknown): Promise<RpcAnswer> {
    if (ended) throw new Error(`The node of chain ${chainId} has ended`)
    const response = await fetch(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ jsonrpc: '2.0', id: 1, method, params }),
    })
    return (await response.json()) as RpcAnswer
  }
  return {
    url,
    ask,
    serve: (method, params = []) => external(() => send(method, params)),
    async call<Result>(method: string, params?: unknown) {
      const { result, error } = await ask(method, params)
      if (error) throw new Error(`${method}: ${error.message}`)
      return result as Result
    },
    stop,
    gone,
  }
}
