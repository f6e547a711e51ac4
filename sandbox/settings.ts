import { readFileSync } from 'node:fs'
import { parseEnv } from 'node:util'

/** What is built into an app that has the sandbox for its whole world. */
export const sandboxSettings: Record<string, string> =
  Object.assign({}, ...['.env', '.env.sandbox'].map(file => parseEnv(readFileSync(file, 'utf8'))))

/** That app lies where nobody takes it for a release. */
export const SANDBOX_BUILD = 'node_modules/.cache/sandbox'
