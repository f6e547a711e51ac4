const PARTS = 40
const PART = new Uint8Array(100_000)
const PAUSE = 60

/** Stands in for a new version of the app, and comes as slowly as over a phone's network. */
export function updateFile() {
  let sent = 0
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      await new Promise(resolve => setTimeout(resolve, PAUSE))
      controller.enqueue(PART)
      if (++sent === PARTS) controller.close()
    },
  })
  return new Response(body, {
    headers: { 'Content-Type': 'application/vnd.android.package-archive', 'Content-Length': String(PARTS * PART.length) },
  })
}
