/*
 * Turns the back end's loosely typed project JSON into one full `ProjectCard`, so that readers of
 * a card need no checks for missing keys. List entries go through `fromJson` and a project's own
 * page through `fromDetailJson`. Both take their common keys from `readShared`, add the keys that
 * differ, and let `ProjectCard.of` lay the result over `defaults`. A key that one of the two does
 * not read therefore shows its default, not something the back end has said.
 */
import { JsonObject, asInt, isObject, textOf } from '@/core/net/json-object'

/** What the person's application to a project has come to; `hidden` takes the way to apply away. */
export type ApplyStatus = 'notApplied' | 'applied' | 'failed' | 'hidden'

const applyButtons = ['chat', 'freeView', 'goChat'] as const
export type ApplyButtonType = typeof applyButtons[number]

/** What stands on every button that applies. */
export const APPLY_CAPTION = '立即报名'
export const NO_GENDER_LIMIT = '不限性别'

/** One project, as lists and its own page show it. */
export interface ProjectCard {
  readonly id: string
  readonly title: string
  readonly projectType: string
  readonly publisherName: string
  readonly publisherAvatar: string
  readonly isVerified: boolean
  readonly mchUserId: string | null
  readonly tags: readonly string[]
  readonly isTop: number
  readonly topTitle: string
  readonly topColor: string
  readonly displayPrice: string
  readonly displayPriceUnit: string
  readonly description: string
  readonly descriptionImage: string
  readonly images: readonly string[]
  readonly coverUrls: readonly string[]
  readonly applyUserAvatars: readonly string[]
  readonly applyButtonType: ApplyButtonType
  readonly slideApplyEnabled: number
  readonly directSignupEnabled: number
  /** The project's page shows 1 its details, 2 one long picture, 3 a web page. */
  readonly jumpType: number
  /** Of the list entry that it came with. */
  readonly feedTypeCode: number
  readonly genderRequirement: string
  readonly ageText: string
  readonly ageMin: number | null
  readonly ageMax: number | null
  readonly needPaymentVerify: boolean
  readonly paymentVerifyAmount: number
  readonly itemUsage: { readonly type: number, readonly label: string } | null
}

/**
 * `of` copies only the top level, so cards that keep a default list share these very arrays; they
 * must never be changed in place. A key passed to `of` as undefined also replaces its default,
 * because the spread copies it.
 */
const defaults: ProjectCard = {
  id: '', title: '', projectType: '项目', publisherName: '', publisherAvatar: '', isVerified: false, mchUserId: null,
  tags: [], isTop: 0, topTitle: '', topColor: '', displayPrice: '', displayPriceUnit: '', description: '', descriptionImage: '',
  images: [], coverUrls: [], applyUserAvatars: [], applyButtonType: 'chat', slideApplyEnabled: 0, directSignupEnabled: 0, jumpType: 1,
  feedTypeCode: 1, genderRequirement: NO_GENDER_LIMIT, ageText: '', ageMin: null, ageMax: null,
  needPaymentVerify: false, paymentVerifyAmount: 0, itemUsage: null,
}

const texts = (from: JsonObject, key: string) => (from.list(key) ?? []).map(textOf)
/**
 * Codes count from 1 while the array counts from 0: 2 gives index 1, 'freeView'. No code counts as
 * 1, and codes outside the array, such as 0 (index -1) or 4 (index 3), end at 'chat' too.
 */
const applyButton = (code: number | null): ApplyButtonType => applyButtons[(code ?? 1) - 1] ?? 'chat'

/** What lists and details tell alike. A value of another kind fails the whole project. */
const readShared = (from: JsonObject) => ({
  id: from.asText('id') ?? '',
  title: from.text('title') ?? '',
  projectType: from.asText('projectType') ?? defaults.projectType,
  publisherName: from.text('publisherName') ?? '',
  publisherAvatar: from.text('publisherAvatar') ?? '',
  displayPrice: from.text('displayPrice') ?? '',
  displayPriceUnit: from.text('displayPriceUnit') ?? '',
  description: from.text('description') ?? '',
  descriptionImage: from.text('descriptionImage') ?? '',
  coverUrls: texts(from, 'coverUrls'),
  jumpType: from.int('jumpType') ?? 1,
})

export const ProjectCard = {
  /** For projects that come from elsewhere than the lists. */
  of: (values: Partial<ProjectCard>): ProjectCard => ({ ...defaults, ...values }),

  // `feedTypeCode` comes from the caller, not from the JSON. Gender, ages, images and payment
  // verification are not read here, so a card from a list says `NO_GENDER_LIMIT` even where the
  // project's page would name a limit. Only the number 1 marks a verified publisher, and
  // `publisherUserId` steps in when `mchUserId` is null.
  fromJson(json: unknown, feedTypeCode = 1): ProjectCard {
    const from = new JsonObject(json)
    return ProjectCard.of({
      ...readShared(from),
      isVerified: from.get('isVerified') === 1,
      mchUserId: from.asText('mchUserId') ?? from.asText('publisherUserId'),
      tags: (from.list('tags') ?? []).map(tag => isObject(tag) ? textOf(tag.name ?? '') : textOf(tag)),
      isTop: from.int('isTop') ?? 0,
      topTitle: from.text('topTitle') ?? '',
      topColor: from.text('topColor') ?? '',
      applyUserAvatars: texts(from, 'applyUserAvatars'),
      applyButtonType: applyButton(from.int('applyButtonType')),
      directSignupEnabled: from.int('directSignupEnabled') ?? 0,
      feedTypeCode,
    })
  },

  // Here `applyRedirectMethod` goes before `applyButtonType`: 3 and 1 give 'goChat'. An empty
  // gender text also becomes `NO_GENDER_LIMIT`, hence `||` instead of `??`. `itemUsage` is tested
  // with `isObject` first, so that a value of another kind gives null instead of reaching
  // `from.object`.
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
      slideApplyEnabled: from.int('slideApplyEnabled') ?? 0,
      genderRequirement: from.text('genderRequirement') || NO_GENDER_LIMIT,
      ageText: ageText(ageMin, ageMax),
      ageMin,
      ageMax,
      needPaymentVerify: [true, 1].includes(from.get('needPaymentVerify') as true | 1),
      paymentVerifyAmount: asInt(from.asText('paymentVerifyAmount')) ?? 0,
      itemUsage: isObject(from.get('itemUsage'))
        ? from.object('itemUsage', usage => ({ type: usage.int('type') ?? 0, label: usage.text('label') ?? '' }))
        : null,
    })
  },
}

/**
 * Bounds are compared with null, so an age of 0 still counts as one. 18 and 35 give '18-35岁', 18
 * alone '18岁以上', 35 alone '35岁以下', and neither gives an empty text.
 */
function ageText(min: number | null, max: number | null) {
  if (min !== null && max !== null) return `${min}-${max}岁`
  if (min !== null) return `${min}岁以上`
  return max === null ? '' : `${max}岁以下`
}
