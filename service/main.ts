import { resolve } from 'node:path'
import { createService } from './createService'

/** What is not done by then goes on at the next start. */
const STOP_WITHIN_MS = 8000
/** The terminal, npm and the program that started this one each hand on the same Ctrl-C. */
const SAME_PRESS_MS = 500

process.on('uncaughtException', (error) => {
  console.error(error)
  console.error('The service crashed; the lines above tell why. Start it again.')
  process.exit(1)
})

async function main() {
  const port = Number(process.env.PORT ?? 8080)
  const service = await createService({
    port,
    dataDir: resolve(process.env.ZELVIAN_DATA ?? '.local'),
    distDir: resolve(process.env.ZELVIAN_DIST ?? 'dist'),
  })

  let stoppingSince = 0
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      if (stoppingSince && Date.now() - stoppingSince > SAME_PRESS_MS) process.exit(1)
      if (stoppingSince) return
      stoppingSince = Date.now()
      setTimeout(() => process.exit(1), STOP_WITHIN_MS)
      service.app.close().then(
        () => process.exit(0),
        () => process.exit(1),
      )
    })
  }

  // Behind `npm run dev` the browser sees another port than this one.
  const listenPort = Number(process.env.LISTEN_PORT ?? port)
  try {
    await service.app.listen({ port: listenPort, host: '127.0.0.1' })
  } catch (error) {
    const taken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE'
    console.error(
      taken ? `Port ${port} is in use: stop what runs there, or set PORT.` : String(error),
    )
    await service.app.close()
    process.exit(1)
  }
  if (listenPort === port) console.log(`Zelvian runs at ${service.origin}`)
}

void main()
