/** Ends a subscription. */
export type Stop = () => void
