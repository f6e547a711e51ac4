/** For so long a person can be paying; in ms. */
export const PAY_LIMIT = 180_000
