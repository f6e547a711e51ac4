/**
 * Vibrates the phone, or does nothing where the browser lacks `vibrate`.
 */
export interface Feedback {
  vibrate(ms: number): void
}

export const browserFeedback: Feedback = {
  vibrate: ms => void navigator.vibrate?.(ms),
}
