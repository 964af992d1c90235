/**
 * Runs the Playground page, which sends sample requests to a wallet and shows the answers. A
 * wallet arrives either through an EIP-6963 announcement or through a WalletConnect link; both end
 * up in `wallet`, behind the same `request` interface. Buttons call `run`, which shows the result
 * or error and then refreshes the network line. `wallet` and `account` are the shared state that
 * the display and the requests read.
 */
const networks = [
  { id: 1, name: 'Ethereum', coin: 'ETH', usdc: '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48' },
  { id: 56, name: 'BNB Chain', coin: 'BNB', usdc: '0x8AC76a51cc950d9822D68b83fE1Ad97B32Cd580d' },
  { id: 8453, name: 'Base', coin: 'ETH', usdc: '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913' },
]
const JAR = '0x7c0FFEE7A5b1E55ed7199A11dE5e1fa57c0FfEe7'
const GREETING = 'Hello from the playground. Nonce: 48151623'

const element = (id) => document.getElementById(id)
const hex = (number) => `0x${number.toString(16)}`
/**
 * Encodes a number as a 32-byte word of contract call data: 25 becomes `19` with 62 zeros before
 * it.
 */
const word = (number) => BigInt(number).toString(16).padStart(64, '0')

let wallet
let account
const ask = (method, ...params) => {
  if (!wallet) throw new Error('Open this page in the DApp browser to use a wallet')
  return wallet.request({ method, params })
}

/**
 * Chain ids arrive as hex, so `0x38` finds the entry with id 56. Without a wallet the id is NaN,
 * which matches nothing.
 */
const currentNetwork = () => networks.find(({ id }) => id === Number(wallet?.chainId))

function showAccount(address) {
  account = address
  element('account').textContent = address ?? 'No wallet connected'
  element('connect').hidden = Boolean(address)
  element('link').hidden = Boolean(address)
  void showNetwork()
}

async function showNetwork() {
  for (const button of element('networks').children) {
    button.setAttribute('aria-pressed', String(Number(button.value) === Number(wallet?.chainId)))
  }
  const network = currentNetwork()
  const name = network?.name ?? `Chain ${Number(wallet?.chainId)}`
  element('network').textContent = name
  // Without an account or a listed network there is no balance to ask for, and the name alone
  // stays visible.
  if (!account || !network) return
  const balance = await ask('eth_getBalance', account, 'latest').catch(() => null)
  // The user may have switched networks during the request; a late balance must not overwrite the
  // new network's line.
  if (balance === null || network !== currentNetwork()) return
  // The balance is a hex count of the coin's smallest unit: `0xde0b6b3a7640000` is shown as 1.
  // Converting to a number loses digits, which matters only for display here.
  element('network').textContent = `${name} · ${Number(balance) / 1e18} ${network.coin}`
}

async function connect() {
  const [address] = await ask('eth_requestAccounts')
  if (!address) throw new Error('The app has no wallet yet: sign up there first')
  showAccount(address)
  return address
}

async function approve(amount) {
  const { usdc, id } = currentNetwork()
  // Local BNB Chain tokens have 18 decimals, the others 6.
  const units = amount && BigInt(amount) * 10n ** (id === 56 ? 18n : 6n)
  // Without an amount, `units` is undefined and the largest 256-bit number is used, which means
  // unlimited. With 25, it is 25000000 on Base and 25 followed by 18 zeros on BNB Chain.
  const data = `0x095ea7b3${word(JAR)}${word(units ?? 2n ** 256n - 1n)}`
  return ask('eth_sendTransaction', { from: account, to: usdc, data })
}

/**
 * Built anew for each request, because the account and the chain id can change between clicks.
 */
const order = () => ({
  domain: {
    name: 'Playground',
    version: '1',
    chainId: Number(wallet.chainId),
    verifyingContract: JAR,
  },
  primaryType: 'Order',
  types: {
    EIP712Domain: [
      { name: 'name', type: 'string' },
      { name: 'version', type: 'string' },
      { name: 'chainId', type: 'uint256' },
      { name: 'verifyingContract', type: 'address' },
    ],
    Order: [
      { name: 'buyer', type: 'address' },
      { name: 'item', type: 'string' },
      { name: 'price', type: 'uint256' },
    ],
  },
  message: { buyer: account, item: 'A cup of coffee', price: '3' },
})

const base64 = (bytes) => btoa(String.fromCharCode(...bytes))

const suiMessage = { message: new TextEncoder().encode(GREETING) }
/**
 * The keys must match the `data-call` attributes of the page's buttons.
 */
const calls = {
  signMessage: () => ask('personal_sign', textAsHex(GREETING), account),
  signOrder: () => ask('eth_signTypedData_v4', account, JSON.stringify(order())),
  // 10 ** 15 of the smallest unit is 0.001 coin.
  tip: () => ask('eth_sendTransaction', { from: account, to: JAR, value: hex(10 ** 15) }),
  approve: () => approve(25),
  approveAll: () => approve(),
  solana: async () => base64((await window.solana.signMessage(GREETING)).signature),
  tron: () => window.tronWeb.trx.signMessageV2(GREETING),
  sui: async () => {
    const feature = window.suiWallet.features['sui:signPersonalMessage']
    return (await feature.signPersonalMessage(suiMessage)).signature
  },
  bitcoin: () => window.__VX_BTC__.signMessage(GREETING),
}

/**
 * Keeps the last two digits of each byte's word, so `Hi` becomes `0x4869`.
 */
const textAsHex = (text) =>
  `0x${[...new TextEncoder().encode(text)].map((byte) => word(byte).slice(-2)).join('')}`

/** Connects a wallet on another device or in another window, by a link for its WalletConnect screen. */
async function connectByLink() {
  const { SignClient } = await loadWalletConnect()
  const client = await SignClient.init({
    relayUrl: `${location.origin.replace(/^http/, 'ws')}/walletconnect`,
    projectId: 'local',
    metadata: {
      name: 'Playground',
      description: 'Try every request a site can make',
      url: location.origin,
      icons: [`${location.origin}/dapps/icon.svg`],
    },
  })
  // WalletConnect cannot verify a local page, and trying it takes seconds.
  client.core.verify.register = async () => undefined
  const { uri, approval } = await client.connect({
    optionalNamespaces: {
      eip155: {
        chains: networks.map(({ id }) => `eip155:${id}`),
        methods: ['personal_sign', 'eth_signTypedData_v4', 'eth_sendTransaction'],
        events: ['accountsChanged', 'chainChanged'],
      },
    },
  })
  element('result').textContent = uri
  void navigator.clipboard?.writeText(uri).catch(() => {}) // otherwise, the user copies it
  // Waits until the other wallet approves, so the link has to be on screen before this.
  const { topic, namespaces } = await approval()
  // The wallet is set before `showAccount`, which reads its chain id to show the network.
  wallet = linkedWallet(client, topic)
  // Accounts have the form `eip155:1:0xabc`, so the address is the third part.
  const [, , address] = namespaces.eip155.accounts[0].split(':')
  showAccount(address)
  return address
}

const loadWalletConnect = () =>
  new Promise((resolve, reject) => {
    const script = document.createElement('script')
    script.src = '/dapps/walletConnect.js'
    script.onload = () => resolve(window['@walletconnect/sign-client'])
    script.onerror = () => reject(new Error('WalletConnect could not be loaded'))
    document.head.append(script)
  })

/** Uses the same interface as the injected wallet. */
function linkedWallet(client, topic) {
  const linked = {
    chainId: hex(1),
    async request({ method, params }) {
      // Switching is handled here and not sent to the linked wallet: the new chain id is
      // remembered and names the chain of later requests, such as `eip155:56` for `0x38`.
      if (method === 'wallet_switchEthereumChain') {
        linked.chainId = params[0].chainId
        return showNetwork()
      }
      const chainId = `eip155:${Number(linked.chainId)}`
      return client.request({ topic, chainId, request: { method, params } })
    },
  }
  return linked
}

/** Shows the result of a request. */
async function run(call) {
  const result = element('result')
  result.className = ''
  result.textContent = 'Waiting for the wallet…'
  try {
    // `call` may also throw before returning a promise, as `ask` does without a wallet; inside the
    // `try`, both kinds of failure are shown.
    result.textContent = String(await call())
  } catch (error) {
    result.className = 'failed'
    result.textContent = error.message ?? String(error)
  }
  void showNetwork()
}

for (const { id, name } of networks) {
  const button = document.createElement('button')
  Object.assign(button, { type: 'button', value: id, textContent: name })
  button.onclick = () =>
    run(async () => {
      // Wallets expect the chain id as hex, so 8453 is sent as `0x2105`.
      await ask('wallet_switchEthereumChain', { chainId: hex(id) })
      return `Switched to ${name}`
    })
  element('networks').append(button)
}
element('connect').onclick = () => run(connect)
element('link').onclick = () => run(connectByLink)
for (const button of document.querySelectorAll('[data-call]')) {
  button.onclick = () => run(calls[button.dataset.call])
}

// Wallets can announce themselves after this script has run.
addEventListener('eip6963:announceProvider', ({ detail }) => {
  // The first wallet wins: later announcements are ignored, also after connecting by a link.
  if (wallet) return
  wallet = detail.provider
  wallet.on('accountsChanged', ([address]) => showAccount(address))
  wallet.on('chainChanged', showNetwork)
  // `eth_accounts` returns the accounts already permitted without asking the user. An empty list
  // leaves the address undefined, which keeps the connect buttons visible.
  void wallet.request({ method: 'eth_accounts' }).then(([address]) => showAccount(address))
  showNetwork()
})
// Asks wallets that loaded earlier to announce themselves again, so it must come after the
// listener is added.
dispatchEvent(new Event('eip6963:requestProvider'))
