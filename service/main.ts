import { resolve } from 'node:path'
import { createService } from './createService'

/** What is not done by then goes on at the next start. */
const STOP_WITHIN_MS = 8000
/** The terminal, npm and the program that started this one each hand on the same Ctrl-C. */
const SAME_PRESS_MS = 500

process.on('uncaughtException', (error) => {
  console.error(error)
  console.error('The service crashed; the lines above tell why.')
  process.exit(1)
})

const port = Number(process.env.PORT ?? 8080)
/** Behind `npm run dev` the browser sees another port than this one. */
const listenPort = Number(process.env.LISTEN_PORT ?? port)
const dataDir = resolve(process.env.ZELVIAN_DATA ?? '.local')
const distDir = resolve(process.env.ZELVIAN_DIST ?? 'dist')
/** Passkeys and links belong to this address. */
const { ZELVIAN_ORIGIN } = process.env
const publicOrigin = ZELVIAN_ORIGIN ? new URL(ZELVIAN_ORIGIN).origin : undefined

async function main() {
  const { app, origin } = await createService({ port, dataDir, distDir, publicOrigin })

  let stoppingSince = 0
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      if (stoppingSince && Date.now() - stoppingSince > SAME_PRESS_MS) process.exit(1)
      if (stoppingSince) return
      stoppingSince = Date.now()
      setTimeout(() => process.exit(1), STOP_WITHIN_MS)
      app.close().then(
        () => process.exit(0),
        () => process.exit(1),
      )
    })
  }

  await app.listen({ port: listenPort, host: '127.0.0.1' })
  if (listenPort === port) console.log(`Zelvian runs at ${origin}`)
}

main().catch((error) => {
  const damaged = `The database in ${dataDir} is damaged: put a copy of the folder in its place, or set ZELVIAN_DATA to another one. Keep the damaged one, too, for it holds a part of every key.`
  const sentences: Record<string, string> = {
    EADDRINUSE: `Port ${port} is in use: stop what runs there, or set PORT to another one, and ZELVIAN_DATA to another folder.`,
    SQLITE_BUSY: `Another Zelvian uses the folder ${dataDir}: stop it, or set ZELVIAN_DATA to another one.`,
    SQLITE_CORRUPT: damaged,
    SQLITE_NOTADB: damaged,
    FORBIDDEN_ROWS: error.message,
  }
  console.error(sentences[error.code] ?? error)
  process.exit(1)
})
