type Farewell = () => Promise<unknown>

const LONGEST_MS = 3000
const farewells = new Set<Farewell>()

/** For what the service has to hear from somebody who is still signed in. */
export const beforeSignOut = (farewell: Farewell) => void farewells.add(farewell)

/** Out of reach of the service, nobody waits for long. */
export const sayFarewell = () =>
  Promise.race([
    Promise.allSettled([...farewells].map((farewell) => farewell())),
    new Promise((resolve) => setTimeout(resolve, LONGEST_MS)),
  ])
