import { spawn } from 'node:child_process'
import { createRequire } from 'node:module'
import { concurrencyLimit } from '../../../src/platform/concurrencyLimit'

export type RpcAnswer = { result?: unknown; error?: { code: number; message: string } }

/** Connections to one node: whatever else is asked of it waits for its turn. */
const MAX_OPEN = 32

export type Anvil = {
  url: string
  /** The answer as the node gave it. */
  ask(method: string, params?: unknown): Promise<RpcAnswer>
  /** The same for strangers, who wait for each other, and nobody for them. */
  serve(method: string, params?: unknown): Promise<RpcAnswer>
  /** The result; fails when the node answers an error. */
  call<Result>(method: string, params?: unknown): Promise<Result>
  stop(): void
  /** Settles when the process is gone, for whatever reason. */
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
 * Runs a command that ends with this process, however that ends: the shell keeps the read end of
 * our pipe and ends the command when nobody holds the other end any more.
 */
const RUN_WITH_PARENT = `
  exec 3<&0
  "$0" "$@" 3<&- & node=$!
  { read -r _ <&3; kill $node; } & guard=$!
  wait $node
  kill $guard`

function launch(command: string, args: string[]) {
  if (process.platform === 'win32') return spawn(command, args, { stdio: 'pipe' })
  // A group of its own: Ctrl-C reaches the service first, which then ends its nodes.
  return spawn('/bin/sh', ['-c', RUN_WITH_PARENT, command, ...args], {
    stdio: 'pipe',
    detached: true,
  })
}

/** A real EVM node that mines only when told to and knows no key of its own. */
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
  child.stdin.on('error', () => undefined) // the node went first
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
      child.stdout.resume() // an unread pipe would fill up and stop the node
      found(listening[1])
    }
    child.stdout.on('data', look)
    child.stderr.on('data', (chunk: Buffer) => {
      if (output.length < 10_000) output += chunk
    })
    void gone.then(() => failed(new Error(`The node of chain ${chainId} ended: ${output}`)))
  })

  const url = `http://127.0.0.1:${port}`
  const [own, strangers] = [concurrencyLimit(MAX_OPEN), concurrencyLimit(MAX_OPEN)]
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
    serve: (method, params = []) => strangers(() => send(method, params)),
    async call<Result>(method: string, params?: unknown) {
      const { result, error } = await ask(method, params)
      if (error) throw new Error(`${method}: ${error.message}`)
      return result as Result
    },
    stop,
    gone,
  }
}
