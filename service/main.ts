/*
 * Starts the service as a process. It reads the ports, folders and public origin from the
 * environment, creates the service, registers the signal handlers and only then listens on the
 * loopback address. A failed start ends in the handler at the bottom, which turns known error
 * codes into advice.
 */
import { resolve } from 'node:path'
import { createService } from './createService'

/** Unfinished work continues after the next start. */
const STOP_TIMEOUT_MS = 8000
/** The terminal, npm and the start script can each forward the same Ctrl-C. */
const REPEATED_SIGNAL_MS = 500

process.on('uncaughtException', (error) => {
  console.error(error)
  console.error('The service crashed, see the error above.')
  process.exit(1)
})

const port = Number(process.env.PORT ?? 8080)
/** `npm run dev` uses another port internally than the browser. */
const listenPort = Number(process.env.LISTEN_PORT ?? port)
const dataDir = resolve(process.env.ZELVIAN_DATA ?? '.local')
const distDir = resolve(process.env.ZELVIAN_DIST ?? 'dist')
/** The address of passkeys and links. */
const { ZELVIAN_ORIGIN } = process.env
/**
 * Keeps only the scheme, host and port, so a path or a trailing slash in the variable has no
 * effect.
 */
const publicOrigin = ZELVIAN_ORIGIN ? new URL(ZELVIAN_ORIGIN).origin : undefined

async function main() {
  const { app, origin } = await createService({ port, dataDir, distDir, publicOrigin })

  let stoppingSince = 0
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      // A second signal 200 ms after the first is ignored as a copy, while one after 600 ms ends
      // the process without waiting for the close.
      if (stoppingSince && Date.now() - stoppingSince > REPEATED_SIGNAL_MS) process.exit(1)
      if (stoppingSince) return
      stoppingSince = Date.now()
      setTimeout(() => process.exit(1), STOP_TIMEOUT_MS)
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
  const damaged = `The database in ${dataDir} is damaged: restore a backup of the folder, or set ZELVIAN_DATA to another one. Keep the damaged folder, because it contains a part of each key.`
  const messages: Record<string, string> = {
    EADDRINUSE: `Port ${port} is in use: stop the other program, or set PORT to another port and ZELVIAN_DATA to another folder.`,
    SQLITE_BUSY: `Another Zelvian uses the folder ${dataDir}: stop it, or set ZELVIAN_DATA to another one.`,
    SQLITE_CORRUPT: damaged,
    SQLITE_NOTADB: damaged,
    FORBIDDEN_ROWS: error.message,
  }
  // An error without a listed code is printed whole, with its stack.
  console.error(messages[error.code] ?? error)
  process.exit(1)
})
