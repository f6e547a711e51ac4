import type { Plugin } from 'vite'

const address = { form: /^(https:\/)?\/.*[^/]$/, what: 'an https address like https://example.com/api, without a slash at its end' }
const key = { form: /^[A-Za-z\d+/]{43}=$/, what: '32 bytes in Base64' }

/** The app takes blanks and commas between them. */
const each = (form: RegExp) => ({ test: (value: string) => value.split(/[\s,]+/).every(entry => !entry || form.test(entry)) })

const forms = {
  VITE_USER_API: address,
  VITE_MERCHANT_API: address,
  VITE_ACTIVITY_API: address,
  VITE_ATTRIBUTION_HOST: address,
  VITE_WEB_HOST: address,
  VITE_WEB_ORIGINS: { form: each(/^https:\/\/[a-z\d.-]+(:\d+)?(\/|$)/i), what: 'https addresses, joined by blanks' },
  VITE_PAY_HOSTS: { form: each(/^[a-z\d.-]+(:(?!443$)\d+)?$/), what: 'hosts like pay.example.com, in small letters, joined by blanks' },
  VITE_ACTIVITY_ENVELOPE_KEY: key,
  VITE_ACTIVITY_SIGNING_KEY: key,
  VITE_IM_APP_ID: { form: /^[1-9]\d*$/, what: 'a number' },
  VITE_FILING_NUMBER: { form: /./, what: 'a text' },
}

/** Builds nothing from settings with which the app would start, and then fail. A developer's own server may still ask back ends without https. */
export const release: Plugin = {
  name: 'release',
  configResolved({ env, command }) {
    const judged = (value = '') => command === 'build' ? value : value.replace(/http:/gi, 'https:')
    const faults = Object.entries(forms).filter(([name, { form }]) => !form.test(judged(env[name])))
    if (!faults.length) return
    const text = [
      'A release needs settings of its own, in .env.local or the environment. .env explains them.',
      ...faults.map(([name, { what }]) => `  ${name} ${env[name] ? `must be ${what}` : 'is missing'}`),
      'To try the app with its sandbox instead: npm start',
    ].join('\n')
    throw Object.assign(new Error(text), { stack: text })                  // the place in the code would only hide it
  },
}
