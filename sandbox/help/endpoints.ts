/*
 * Serves the help questions from fixed lists. The user side reads tabs, then a tab's questions,
 * then one answer by id; the merchant side gets everything at once and needs a login.
 */
import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'
import { merchantQuestions, userQuestions } from './questions'

/**
 * Ids run on across the tabs: after a first tab of 3 questions the next one starts at 4.
 * Reordering the questions therefore changes their ids.
 */
const all = Object.entries(userQuestions)
  .flatMap(([tabName, questions]) => questions.map(([question, answer]) => ({ tabName, question, answer })))
  .map((entry, index) => ({ id: index + 1, ...entry }))

/** The questions of both sides, with their answers. Guests may read them too: some ask how to log in. */
export function help({ user, merchant }: Servers) {
  const rules = { as: 'user', guests: true } as const
  user('GET', '/app/user/faq/tabs', rules, () => Object.keys(userQuestions))
  // An unknown tab gives an empty list, not a refusal.
  user('GET', '/app/user/faq/tab', { ...rules, query: { tabName: 'text' } }, ({ query }) =>
    all.filter(({ tabName }) => tabName === query.tabName).map(({ id, question }) => ({ id, question })))
  user('GET', '/app/user/faq/detail/:id', rules, ({ param }) => {
    const found = all.find(({ id }) => String(id) === param('id'))
    if (!found) throw new Refusal(404, '这个问题已不存在')
    return found
  })
  merchant('GET', '/merchant/dict/audit_faq', { as: 'merchant' }, () =>
    merchantQuestions.map(([dictLabel, dictValue]) => ({ dictLabel, dictValue })))
}
