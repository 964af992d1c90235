import { createServer } from 'node:net'
import { giveUp } from './prepare.js'

/** Returns the port from PORT. Exits if it cannot be used. */
export async function readPort() {
  const port = Number(process.env.PORT || 8080)
  if (!Number.isInteger(port) || port < 1 || port > 65535) {
    giveUp(`PORT must be a number from 1 to 65535, not "${process.env.PORT}".`)
  }
  await new Promise((resolve) => {
    const probe = createServer()
    probe.once('error', ({ code }) =>
      giveUp(
        code === 'EADDRINUSE'
          ? `Port ${port} is in use: stop the other program, or set PORT to another port and ZELVIAN_DATA to another folder.`
          : `Port ${port} cannot be used here (${code}): set PORT to another port.`,
      ),
    )
    probe.listen(port, '127.0.0.1', () => probe.close(resolve))
  })
  return port
}

/** Returns a free port for a server that only this program uses. */
export function freePort() {
  return new Promise((resolve) => {
    const probe = createServer()
    probe.listen(0, '127.0.0.1', () => {
      const { port } = probe.address()
      probe.close(() => resolve(port))
    })
  })
}
