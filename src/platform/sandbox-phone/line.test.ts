/*
 * Drives a `Line` over fake wires and fake time, to check when it gives up a wire and dials the
 * next. The tests play the sandbox by calling a wire's events by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Line, type WireEvents } from './line'

/** All wires that the line has dialled, with what was said on each. None of them tells of its end. */
const wires: (WireEvents & { said: string[] })[] = []
let line: Line
beforeEach(() => {
  vi.useFakeTimers()
  // Must come before the new line: its constructor dials at once, which makes `wires[0]`.
  wires.length = 0
  line = new Line(events => {
    const said: string[] = []
    wires.push({ ...events, said })
    return { send: text => said.push((JSON.parse(text) as { name: string }).name), close: () => {} }
  })
})
afterEach(() => void vi.useRealTimers())

const answer = (wire: number, id: number, data: string) => wires[wire]!.heard(JSON.stringify({ id, data }))

test('a line that has died silently is noticed by the next question, which another line repeats', async () => {
  wires[0]!.opened()
  const asked = line.ask('send')
  // The silence runs out at 4000 ms and the second wire is dialled; the question itself would wait
  // 10,000. What the first wire says afterwards is ignored.
  await vi.advanceTimersByTimeAsync(5000)
  wires[1]!.opened()
  answer(0, 1, 'from the dead')
  answer(1, 1, 'sent')
  expect([await asked, wires.map(({ said }) => said)]).toEqual(['sent', [['send'], ['send']]])
})

test('an attempt that leads nowhere holds up no other one', () => {
  // Still connecting, so the check drops the first wire and dials a second.
  line.check()
  wires[1]!.opened()
  wires[0]!.opened()
  wires[0]!.closed()
  expect([wires.length, line.state]).toEqual([2, 'connected'])
})

test('who lives is left in peace', async () => {
  wires[0]!.opened()
  line.check()
  answer(0, 1, 'hello')
  // The answer has ended the silence timer, so even a minute later nothing is dialled again.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([wires.length, line.state]).toEqual([1, 'connected'])
})
