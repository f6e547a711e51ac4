import { readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'

const read = (file: string) => parseEnv(readFileSync(file, 'utf8')) as Record<string, string>

/** What is built into an app that has the sandbox for its whole world: every setting of a release, because Vite would fill one that is missing from `.env.local`. */
export const sandboxSettings: Record<string, string> =
  { ...Object.fromEntries(Object.keys(read('.env')).map(name => [name, ''])), ...read('.env.sandbox') }

/** That app lies where nobody takes it for a release. */
export const SANDBOX_BUILD = 'node_modules/.cache/sandbox'
