import type { FastifyInstance } from 'fastify'
import app from '../../app.json'
import { links } from '../../src/links/linkKinds'

/** The fingerprint of the key that signs debug builds. */
const DEBUG_KEY =
  'FA:C6:17:45:DC:09:03:78:6F:B9:ED:E6:2A:96:2B:39:9F:73:48:F0:BB:6F:89:9B:83:32:66:75:91:03:3B:9C'

/** Serves the files that phones check before links of this host open the app. */
export function appProofs(server: FastifyInstance) {
  const { APPLE_TEAM_ID, ANDROID_CERT_SHA256 = DEBUG_KEY } = process.env
  const { android, ios } = app.expo

  server.get('/.well-known/apple-app-site-association', async () => ({
    applinks: {
      details: [
        {
          appIDs: APPLE_TEAM_ID ? [`${APPLE_TEAM_ID}.${ios.bundleIdentifier}`] : [],
          components: Object.values(links).map(({ word }) => ({ '/': `/${word}/*` })),
        },
      ],
    },
  }))

  server.get('/.well-known/assetlinks.json', async () => [
    {
      relation: ['delegate_permission/common.handle_all_urls'],
      target: {
        namespace: 'android_app',
        package_name: android.package,
        sha256_cert_fingerprints: ANDROID_CERT_SHA256.split(','),
      },
    },
  ])
}
