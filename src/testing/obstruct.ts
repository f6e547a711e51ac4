import { vi } from 'vitest'
import { patience } from '@/core/ui/layers/while-busy'
import { settings } from '@/settings'

const usual = patience.ms

/** The next request to a path that ends so finds the server down, or as slow as told. What takes long then covers the app, as it does for people. */
export async function obstruct(path: string, obstacle: { status?: number, lost?: boolean, times?: number, ms?: number, body?: string, reply?: Record<string, unknown> } = { status: 500 }) {
  if (obstacle.ms! > usual) patience.ms = usual
  const body = JSON.stringify({ obstacle: { path, ...obstacle } })
  await fetch(`${settings.webHost}/sandbox/control`, { method: 'POST', body })
}

/** So much later nobody can still be at work on a request. */
export function outwait(ms = 31_000) {
  const then = performance.now() + ms
  vi.spyOn(performance, 'now').mockReturnValue(then)
}
