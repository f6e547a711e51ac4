/** An iPhone never asks again for a script that was lost while it was preloaded, not even after a restart, until it has been asked for past the cache. */
addEventListener('error', ({ target }) => {
  if (target instanceof HTMLLinkElement && target.as === 'script') fetch(target.href, { cache: 'reload' }).catch(() => {})
}, { capture: true })
