import { networkInterfaces } from 'node:os'
import { generate } from 'selfsigned'

/** Where other devices of the same network reach this one. */
export const lanAddresses = () =>
  Object.values(networkInterfaces()).flat().filter(entry => entry?.family === 'IPv4' && !entry.internal).map(entry => entry!.address)

/** Good for this run: browsers encrypt only on https, and ask once before they trust it. */
export async function selfSignedCertificate() {
  const ips = ['127.0.0.1', ...lanAddresses()].map(ip => ({ type: 7 as const, ip }))
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'localhost' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    extensions: [{ name: 'subjectAltName', altNames: [{ type: 2, value: 'localhost' }, ...ips] }],
  })
  return { key, cert }
}
