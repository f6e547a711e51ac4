const LENGTH = 18
const WEIGHTS = [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2]
const CHECKS = '10X98765432'
/** Place, birth date, serial and the check character. */
const FORM = /^\d{6}(19\d\d|20\d\d|2100)(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])\d{3}[\dX]$/i

/** Whether it can be the number of a resident's identity card (GB 11643). */
export function validateIdNumber(text: string): boolean {
  const sum = WEIGHTS.reduce((sum, weight, index) => sum + weight * Number(text[index]), 0)
  return FORM.test(text) && text.at(-1)!.toUpperCase() === CHECKS[sum % CHECKS.length]
}

/** What is wrong with what the merchant has typed. */
export function idNumberError(text: string): string | undefined {
  if (!text) return '请输入身份证号码'
  if (!validateIdNumber(text)) return '请输入正确的身份证号码'
}

/** What its field keeps of whatever is typed or pasted. */
export const idNumberChars = (text: string) => text.replace(/[^\dX]/gi, '').slice(0, LENGTH)
