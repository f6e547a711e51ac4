/*
 * Checks, in a temporary folder with a filled-in `.env`, that the sandbox settings cover the names
 * used in the app and take no value from that file.
 */
import { copyFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { expect, onTestFinished, test } from 'vitest'

test('nothing that a team has set reaches the sandbox', async () => {
  const team = mkdtempSync(`${tmpdir()}/team-`)
  writeFileSync(`${team}/.env`, readFileSync('.env', 'utf8').replace(/=.*/g, '=https://real.example'))
  copyFileSync('.env.sandbox', `${team}/.env.sandbox`)
  const used = readFileSync('src/settings.ts', 'utf8').match(/VITE_\w+/g)
  const home = process.cwd()
  onTestFinished(() => {
    process.chdir(home)
    rmSync(team, { recursive: true })
  })
  process.chdir(team)

  // Imported this late because the module reads its files from the working directory as it loads.
  const { sandboxSettings } = await import('./settings')
  expect(Object.keys(sandboxSettings).sort(), 'what is missing comes from .env.local').toEqual(used!.sort())
  expect(Object.values(sandboxSettings)).not.toContain('https://real.example')
})
