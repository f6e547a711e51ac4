/*
 * Takes the publishing form from merchants, both for new projects and for changes, and serves the
 * choices that the form offers. `written` checks the form and turns it into project fields, always
 * with the status waiting, so an edited project has to pass review again. A new project beyond the
 * free allowance costs a publishing card. Category and tag ids are positions in the lists here,
 * counted from 1, and are translated in both directions.
 */
import type { Call, Servers } from '../endpoint'
import type { Project } from '../projects/project'
import { Status } from '../projects/project'
import { terms } from '../projects/terms'
import { trades } from '../projects/trades'
import { Refusal } from '../refusal'

/** So many projects everybody may publish without a card. */
const FREE = 15

/** What can be published, and what kind of work users find it among. */
const categories: [name: string, trade: string, remark: string][] = [
  ['线上兼职', '客服', '在家可做，按件或按时结算'],
  ['线下兼职', '零售', '到店到场，当日或次日结算'],
  ['副业项目', '写作', '下班后做，长期积累'],
  ['创业合作', '合作', '寻找合伙人、渠道和资源'],
]
/**
 * The set drops repeated names and keeps the order in which they first appear. As a tag's id is
 * its place in this list, putting a new term in the middle shifts the ids after it.
 */
const tags = [...new Set(Object.values(terms).flatMap(({ settled, tags }) => [...settled, ...tags]))]

/**
 * A name that isn't in the list gives -1 + 1 = 0, which the filter drops.
 */
export const tagIds = ({ tags: names }: Project) => names.map(name => tags.indexOf(name) + 1).filter(Boolean)
export const categoryOf = ({ category, trade }: Project) => {
  // A project that was never given a category gets the one that names its trade, or the first if
  // none does: 宠物 is in no row, so it comes out as category '1'.
  const at = category ? Number(category) - 1 : Math.max(0, categories.findIndex(([, name]) => name === trade.name))
  return { projectCategory: String(at + 1), projectCategoryName: categories[at]![0] }
}

const mayPublishFree = ({ world, me }: Call) => world.projects.of(me.id).length <= FREE
export const canFreePublish = (call: Call) => mayPublishFree(call) || call.world.ledger.of('merchant', call.me).holds('push_project_card') > 0

const form = {
  title: 'text', description: 'text', projectCategory: 'text', pricePoints: 'any?', ageMin: 'text', ageMax: 'text', genderRequirement: 'text', address: 'text',
  applyRedirectMethod: 'int', imageUrls: 'list', tagIds: 'list', regions: 'list', contacts: 'list',
} as const
/**
 * Other values, such as 'any', find nothing here and leave the project without a requirement.
 */
const genders: Record<string, Project['genderRequirement']> = { male: '男', female: '女' }

/** What the form says, as a project has it. */
function written({ body }: Call) {
  if (!body.title.trim() || !body.description.trim()) throw new Refusal(400, '请填写标题和描述')
  // '0', '5' and text that is no number all miss the list and are refused below.
  const category = categories[Number(body.projectCategory) - 1]
  if (!category) throw new Refusal(400, '请选择类型')
  if (![1, 2, 3].includes(body.applyRedirectMethod)) throw new Refusal(400, '请选择报名跳转方式')
  // Fields that are undefined matter too: `Object.assign` copies them, so a change clears an
  // earlier age limit, gender or audit remark. An empty age becomes 0 and then undefined.
  return {
    title: body.title, description: body.description, category: body.projectCategory, trade: trades.find(({ name }) => name === category[1])!,
    ageMin: Number(body.ageMin) || undefined, ageMax: Number(body.ageMax) || undefined, genderRequirement: genders[body.genderRequirement],
    applyRedirectMethod: body.applyRedirectMethod, images: body.imageUrls, tags: body.tagIds.map((id: number) => tags[id - 1]), regions: body.regions,
    contacts: body.contacts,
    status: Status.waiting, auditRemark: undefined,
  } satisfies Partial<Project>
}

const coverOf = ({ trade, images }: Pick<Project, 'trade' | 'images'>, number: unknown) => images[0] ?? `/sandbox/cover/${trade.motif}-${number}-400x400.png`

/** What merchants publish, and change later. It is looked at each time before others see it. */
export function publishing({ merchant }: Servers) {
  const as = 'merchant'
  merchant('GET', '/merchant/dict/mch_project_category', { as }, ({ origin }) => categories.map(([dictLabel, trade, remark], index) => ({
    dictLabel, dictValue: String(index + 1), remark, icon: `${origin}/sandbox/logo/${trades.find(({ name }) => name === trade)!.motif}.png`, dictSort: index + 1,
  })))
  merchant('GET', '/merchant/tag/list', { as }, () => tags.map((tagName, index) => ({ id: index + 1, tagName, visible: 1 })))
  merchant('GET', '/merchant/auth/userinfo/canfreepublish', { as }, call => ({ canFreePublish: canFreePublish(call) }))

  merchant('POST', '/merchant/project', { as, body: form }, call => {
    const { world, me } = call
    // Comes before the card is taken, so a form that is refused costs none.
    const project = written(call)
    if (!mayPublishFree(call)) {
      const belongsTo = `project ${world.projects.all.length}`
      if (!world.ledger.of('merchant', me).move({ what: 'purchase', belongsTo, changes: { push_project_card: -1 } })) throw new Refusal(8001, '免费额度已用完，请购买发布卡')
    }
    // Holding a top card is enough for type 2; the card isn't taken here.
    const deductionType = world.ledger.of('merchant', me).holds('project_top_card') ? 2 : 1
    world.projects.add({ ...project, publisher: me, displayPrice: '', displayPriceUnit: '', coverUrls: [coverOf(project, world.projects.all.length)], deductionType, viewers: 0 })
  })
  merchant('PUT', '/merchant/project', { as, body: { ...form, id: 'id' } }, call => {
    const project = call.world.projects.own(call.me, call.body.id)
    // Must be worked out before the assignment below, which overwrites the category. If it is
    // unchanged the project keeps its finer trade: a 宠物 project shown as category '1' would
    // otherwise turn into 客服.
    const isMoved = call.body.projectCategory !== categoryOf(project).projectCategory
    Object.assign(project, written(call), !isMoved && { trade: project.trade })
    // Made from the new images, so a removed picture doesn't linger as the cover.
    project.coverUrls = [coverOf(project, project.id)]
    call.world.projects.onPublished?.(project)
  })
}
