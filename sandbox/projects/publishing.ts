/*
 * Answers a publisher's questions about the price of an application to one of their projects, and
 * about the kinds of project there are.
 */
import type { Servers } from '../endpoint'
import { PRICE } from '../money/billing'
import { Refusal } from '../refusal'

/** What publishers see of their own projects. */
export function publishing({ merchant }: Servers) {
  merchant('GET', '/merchant/project/:id', { as: 'merchant' }, ({ world, me, param }) => {
    const { publisher, title, deductionType } = world.projects.byId(param('id'))
    // `byId` has already refused whatever is not active; somebody else's active project gets a 404
    // as well.
    if (publisher !== me) throw new Refusal(404, '项目不存在')
    return { project: { title, pricePoints: PRICE / 100, deductionType } }
  })
  merchant('GET', '/merchant/dict/mch_project_category', { as: 'merchant' }, () => [
    { dictLabel: '线上兼职', dictValue: '1', remark: '在家可做，按件或按时结算', icon: '', dictSort: 1 },
    { dictLabel: '线下兼职', dictValue: '2', remark: '到店到场，当日或次日结算', icon: '', dictSort: 2 },
    { dictLabel: '创业合作', dictValue: '3', remark: '寻找合伙人、渠道和资源', icon: '', dictSort: 3 },
  ])
}
