import { JsonObject, asInt, isObject, textOf } from '@/core/net/json-object'

/** What the person's application to a project has come to; `hidden` takes the way to apply away. */
export type ApplyStatus = 'notApplied' | 'applied' | 'failed' | 'hidden'

const applyButtons = ['chat', 'freeView', 'goChat'] as const
export type ApplyButtonType = typeof applyButtons[number]

/** What stands on every button that applies. */
export const APPLY_CAPTION = '立即报名'
export const NO_GENDER_LIMIT = '不限性别'

/** A project of which nothing is known. */
const blank = {
  id: '',
  title: '',
  projectType: '项目',
  publisherName: '',
  publisherAvatar: '',
  isVerified: false,
  mchUserId: null as string | null,
  tags: [] as readonly string[],
  isTop: 0,
  topTitle: '',
  topColor: '',
  displayPrice: '',
  displayPriceUnit: '',
  description: '',
  descriptionImage: '',
  images: [] as readonly string[],
  coverUrls: [] as readonly string[],
  applyUserAvatars: [] as readonly string[],
  applyButtonType: 'chat' as ApplyButtonType,
  slideApplyEnabled: 0,
  directSignupEnabled: 0,
  /** The project's page shows 1 its details, 2 one long picture, 3 a web page. */
  jumpType: 1,
  /** The kind of the list entry that the project came with. */
  feedTypeCode: 1,
  genderRequirement: NO_GENDER_LIMIT,
  ageText: '',
  ageMin: null as number | null,
  ageMax: null as number | null,
  needPaymentVerify: false,
  paymentVerifyAmount: 0,
  itemUsage: null as { readonly type: number, readonly label: string } | null,
}

/** One project, as lists and its own page show it. */
export type ProjectCard = Readonly<typeof blank>
type Known = { readonly [Key in keyof ProjectCard]?: ProjectCard[Key] | null }

const texts = (from: JsonObject, key: string) => from.list(key)?.map(textOf)
const applyButton = (code: number | null) => applyButtons[(code ?? 1) - 1]

/** What lists and details tell alike. A value of another kind fails the whole project. */
const readShared = (from: JsonObject) => ({
  id: from.asText('id'),
  title: from.text('title'),
  projectType: from.asText('projectType'),
  publisherName: from.text('publisherName'),
  publisherAvatar: from.text('publisherAvatar'),
  displayPrice: from.text('displayPrice'),
  displayPriceUnit: from.text('displayPriceUnit'),
  description: from.text('description'),
  descriptionImage: from.text('descriptionImage'),
  coverUrls: texts(from, 'coverUrls'),
  jumpType: from.int('jumpType'),
})

export const ProjectCard = {
  /** What is missing, or null, is as in a blank one. */
  of: (known: Known): ProjectCard =>
    ({ ...blank, ...Object.fromEntries(Object.entries(known).filter(([, value]) => (value ?? null) !== null)) }),

  fromJson(json: unknown, feedTypeCode = 1): ProjectCard {
    const from = new JsonObject(json)
    return ProjectCard.of({
      ...readShared(from),
      isVerified: from.get('isVerified') === 1,
      mchUserId: from.asText('mchUserId') ?? from.asText('publisherUserId'),
      tags: from.list('tags')?.map(tag => isObject(tag) ? textOf(tag.name ?? '') : textOf(tag)),
      isTop: from.int('isTop'),
      topTitle: from.text('topTitle'),
      topColor: from.text('topColor'),
      applyUserAvatars: texts(from, 'applyUserAvatars'),
      applyButtonType: applyButton(from.int('applyButtonType')),
      directSignupEnabled: from.int('directSignupEnabled'),
      feedTypeCode,
    })
  },

  fromDetailJson(json: unknown): ProjectCard {
    const from = new JsonObject(json)
    const ageMin = from.int('ageMin')
    const ageMax = from.int('ageMax')
    return ProjectCard.of({
      ...readShared(from),
      isVerified: from.get('publisherVerified') === 1,
      mchUserId: from.asText('publisherUserId'),
      images: texts(from, 'images'),
      applyButtonType: applyButton(from.int('applyRedirectMethod') ?? from.int('applyButtonType')),
      slideApplyEnabled: from.int('slideApplyEnabled'),
      genderRequirement: from.text('genderRequirement') || null,
      ageText: ageText(ageMin, ageMax),
      ageMin,
      ageMax,
      needPaymentVerify: [true, 1].includes(from.get('needPaymentVerify') as true | 1),
      paymentVerifyAmount: asInt(from.asText('paymentVerifyAmount')),
      itemUsage: isObject(from.get('itemUsage'))
        ? from.object('itemUsage', usage => ({ type: usage.int('type') ?? 0, label: usage.text('label') ?? '' }))
        : null,
    })
  },
}

function ageText(min: number | null, max: number | null) {
  if (min !== null && max !== null) return `${min}-${max}岁`
  if (min !== null) return `${min}岁以上`
  return max === null ? '' : `${max}岁以下`
}
