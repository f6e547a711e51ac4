/*
 * Keeps the ready phrases of both sides in memory and lets accounts list, add and delete them. One
 * loop registers the same three endpoints for each side, and each round has its own list, so users
 * and merchants never see each other's phrases. Ids come from one counter that both lists share.
 */
import type { Servers } from '../endpoint'
import { Refusal } from '../refusal'

const system = {
  user: ['您好，我对这个项目很感兴趣，请问还招人吗？', '请问工资怎么结算，是日结吗？', '请问具体的工作时间和地点是？', '好的，我会准时到，谢谢！'],
  merchant: ['您好，看到您报名了我们的项目，方便聊聊吗？', '请问您哪几天有空？', '工资当天结算，绝不拖欠。', '请带好身份证，到了联系我。'],
}
const LONGEST = 100

/** What both sides send in a chat with one tap: the service's phrases, which have no owner, and each account's own. */
export function phrases({ user, merchant }: Servers) {
  let lastId = 0
  const make = (userId: number, content: string, contentType = 'text') => ({ id: ++lastId, userId, content, contentType })

  for (const [side, api, root] of [['user', user, '/app/im'], ['merchant', merchant, '/merchant/im']] as const) {
    const all = system[side].map(content => make(0, content))
    // Owner 0 is falsy, which lets the service's phrases through for everybody.
    api('GET', `${root}/phrases`, { as: side }, ({ me }) => all.filter(({ userId }) => !userId || userId === me.id))
    api('POST', `${root}/phrase`, { as: side, query: { content: 'text', contentType: 'text' } }, ({ me, query: { content, contentType } }) => {
      if (!['text', 'image'].includes(contentType!)) throw new Refusal(400, 'query.contentType must be text or image')
      // The limit counts for text only; an image's content just can't be empty.
      if (!content || (contentType === 'text' && content.length > LONGEST)) throw new Refusal(400, `常用语须为1到${LONGEST}字`)
      all.push(make(me.id, content, contentType))
    })
    api('DELETE', `${root}/phrase/:id`, { as: side }, ({ me, param }) => {
      // The owner must match too, so the service's phrases and those of others give the same 404
      // as an unknown id.
      const index = all.findIndex(({ id, userId }) => String(id) === param('id') && userId === me.id)
      if (index < 0) throw new Refusal(404, '这条常用语已不存在')
      all.splice(index, 1)
    })
  }
}
