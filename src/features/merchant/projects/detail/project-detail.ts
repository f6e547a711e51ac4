/*
 * Turns the back end's reply about a project into the texts, numbers and lists that its page
 * shows. The project's own fields come from the nested `project` object, while tags, pictures,
 * contacts, regions and exposures lie beside it. Each field has its own fallback, so one odd value
 * doesn't spoil the rest. The page's type is derived from what `fromJson` returns, so a field
 * added there is in the type too.
 */
import { asId, isObject, JsonObject, textOf } from '@/core/net/json-object'
import { projectStatusOf } from '../../records/merchant-project'
import { applyRedirectOf } from '../apply-redirect'
import { contactTypes, isSwitchedOn } from '../contact-method'

const ANY = '不限'
/**
 * For genders that come as words; the codes 1 and 2 are looked up where the requirements are
 * built.
 */
const genders: Record<string, string> = { male: '男', female: '女' }
/**
 * Phone has a shorter label here than in `contactTypes`, so the two tables can't simply be merged.
 */
const types: Record<string, string> = { phone: '手机', wechat: contactTypes.wechat.label, qq: contactTypes.qq.label, qrcode: contactTypes.qrcode.label }

/** All that the back end has of one of the merchant's projects, as their page shows it. */
export type ProjectDetail = ReturnType<typeof ProjectDetail.fromJson>

export const ProjectDetail = {
  /** Lenient: what is missing or of another kind shows as nothing. */
  fromJson(json: unknown) {
    const from = new JsonObject(json)
    // Without a usable `project`, an empty one lets all its fields take their fallbacks.
    const project = new JsonObject(isObject(from.get('project')) ? from.get('project') : {})
    // Entries that are no objects are skipped: of regions [{…}, {}, 7, {…}], the 7 goes here, and
    // {} goes in `texts` for having no name.
    const objects = (key: string) => listOf(from.get(key)).filter(isObject).map(entry => new JsonObject(entry))
    const texts = (key: string, name: string) => objects(key).map(entry => entry.asText(name) ?? '').filter(Boolean)
    const exposure = ([label, key]: readonly [string, string]) => ({ label, count: from.asText(key) ?? '' })
    // Kept raw, because its kind matters: the number 2 is found by code, 'female' by word, and the
    // text '2' by neither, which shows as '不限'.
    const gender = project.get('genderRequirement')
    return {
      title: project.asText('title') ?? '',
      description: project.asText('description') ?? '',
      status: projectStatusOf(project.get('status')),
      redirect: applyRedirectOf(project.asInt('applyRedirectMethod') ?? 0).short,
      viewCount: project.asInt('viewCount') ?? 0,
      applyCount: project.asInt('applyCount') ?? 0,
      pricePoints: Number(project.asText('pricePoints') ?? 0) || 0,
      exposures: ([['今日曝光', 'todayExp'], ['总曝光', 'allExp']] as const).map(exposure).filter(({ count }) => count && count !== '0'),
      tagIds: listOf(from.get('tagIds')).map(asId),
      imageUrls: texts('images', 'imageUrl'),
      contacts: objects('contacts').map(contact => {
        // A kind the app doesn't know stays in the list and shows under its own name, such as
        // 'email'.
        const type = contact.asText('contactType') ?? ''
        return {
          type, label: types[type] ?? type, value: contact.asText('contactValue') ?? '', remark: contact.asText('remark') ?? '',
          enabled: isSwitchedOn(contact.get('enabled')),
        }
      }),
      requirements: [
        { label: '年龄', text: ages(project) },
        { label: '性别', text: { 1: '男', 2: '女' }[typeof gender === 'number' ? gender : 0] ?? genders[textOf(gender)] ?? ANY },
        { label: '地区', text: texts('regions', 'cityName').join('、') || ANY },
      ],
    }
  },
}

const listOf = (value: unknown): unknown[] => Array.isArray(value) ? value : []

function ages(project: JsonObject) {
  // Ages may come with or without their unit. Taking it off first keeps '18岁' from becoming
  // '18岁岁'.
  const sides = ['ageMin', 'ageMax'].map(key => (project.asText(key) ?? '').replaceAll('岁', ''))
  // One known side is enough for a range: '18' and '' give '18岁 - 不限'. With neither, a single '不限'
  // is shown.
  return sides.some(Boolean) ? sides.map(age => age ? `${age}岁` : ANY).join(' - ') : ANY
}
