/** Where an applicant is led, by the back end's code. */
export const applyRedirects = [
  { code: 1, label: '底部抽屉展示联系方式', short: '跳转: 抽屉' },
  { code: 2, label: '跳转IM会话页面', short: '跳转: IM' },
  { code: 3, label: '仅沟通（无法交换联系方式）', short: '跳转: 仅沟通' },
] as const

/** Applicants are shown a way to reach the publisher, so there must be one. */
export const needsContact = (code?: number) => code !== 3

/** An unknown code leads to the chat alone, as 3 does. */
export const applyRedirectOf = (code: number) => applyRedirects.find(redirect => redirect.code === code) ?? applyRedirects[2]
