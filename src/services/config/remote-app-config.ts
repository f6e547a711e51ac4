/*
 * Turns the loosely typed reply of the back end into a record with settled types and offers
 * lookups on it. fromJson goes field by field and hands nested objects and lists to small readers;
 * the exported types are derived from what these return, so a field added to a reader is in its
 * type at once. The lookups accept undefined, for a configuration that hasn't come yet. toJson
 * gives a reduced copy for storage.
 */
import { isObject, JsonObject, textOf } from '@/core/net/json-object'

/** Where on the screens the entries of `menus` stand. */
type MenuPosition =
  'home_tab' | 'home_kingkong' | 'home_rec_popup' | 'detail_tab' | 'detail_rec_popup' | 'detail_ad' | 'profile_ad'

/**
 * Keeps the length of the list: an item that is no object is read as {}, so [5, {…}] gives two
 * records, the first with nulls or defaults. Anything but a list gives []. The result is a new
 * array, which a caller may sort in place.
 */
const recordsOf = <T>(list: unknown, read: (from: JsonObject) => T): T[] =>
  Array.isArray(list) ? list.map(item => read(new JsonObject(isObject(item) ? item : {}, true))) : []

/**
 * Ids may be too large for a number, so they are kept as text: 9223372036854775807 stays exact.
 * tagIds, a list in the reply, becomes one text, such as ["9223372036854775807"]. Absent values
 * are null here, not ''.
 */
const readMenuItem = (from: JsonObject) => ({
  id: from.asId('id'),
  positionKey: from.text('positionKey'),
  identifier: from.text('identifier'),
  name: from.text('name'),
  dataType: from.text('dataType'),
  clickType: from.text('clickType'),
  logo: from.text('logo'),
  linkUrl: from.text('linkUrl'),
  tagIds: from.asText('tagIds'),
  sort: from.asInt('sort'),
  needLogin: from.asInt('needLogin'),
  status: from.asInt('status'),
  remark: from.text('remark'),
  createTime: from.text('createTime'),
  updateTime: from.text('updateTime'),
  maxScore: from.asText('maxScore'),
  adConfig: from.object('adConfig', ad => ({ menuId: ad.asText('menuId'), adType: ad.text('adType'), adId: ad.text('adId') })),
})
export type ConfigMenuItem = ReturnType<typeof readMenuItem>

/**
 * Label, value and sort have defaults, so a list can be shown and ordered without checks; the
 * other fields stay null when absent. The value may come as a number and is text here.
 */
const readDictItem = (from: JsonObject) => ({
  dictLabel: from.text('dictLabel') ?? '',
  dictValue: from.asText('dictValue') ?? '',
  dictSort: from.asInt('dictSort') ?? 0,
  cssClass: from.text('cssClass'),
  icon: from.text('icon'),
  remark: from.text('remark'),
})
export type DictItem = ReturnType<typeof readDictItem>

/**
 * Each of the two flags must be exactly true: the text 'true' or the number 1 counts as false, so
 * a malformed reply switches nothing on. Of the texts, mchId alone may stay null; the others fall
 * back on ''.
 */
const readPayChannel = (from: JsonObject) => ({
  type: from.asText('type') ?? '',
  name: from.asText('name') ?? '',
  appId: from.asText('appId') ?? '',
  supportAuthWithdraw: from.get('supportAuthWithdraw') === true,
  supportPhoneWithdraw: from.get('supportPhoneWithdraw') === true,
  withdrawAccountType: from.asText('withdrawAccountType') ?? '',
  mchId: from.asText('mchId'),
})
export type PayChannelConfig = ReturnType<typeof readPayChannel>

/**
 * Every field has a fallback. An option without sort gets 0 and thus stands ahead of those with
 * positive numbers once fromJson orders them.
 */
const readAmountOption = (from: JsonObject) => ({
  id: from.asText('id') ?? '',
  label: from.asText('label') ?? '',
  value: from.asText('value') ?? '',
  amountCent: from.asInt('amountCent') ?? 0,
  sort: from.asInt('sort') ?? 0,
})
export type AmountOption = ReturnType<typeof readAmountOption>

/**
 * Reads texts only: a number as appKey gives null, while the fields beside it are still taken
 * over.
 */
const readOnclick = (from: JsonObject) => ({
  sdkType: from.text('sdkType'),
  packageName: from.text('packageName'),
  appId: from.text('appId'),
  appKey: from.text('appKey'),
  platform: from.text('platform'),
  appName: from.text('appName'),
})

const readAds = (from: JsonObject) => ({
  adPlatform: from.text('adPlatform'),
  adAppId: from.text('adAppId'),
  rewardVideoId: from.text('rewardVideoId'),
  splashId: from.text('splashId'),
  bannerId: from.text('bannerId'),
  feedId: from.text('feedId'),
  interstitialId: from.text('interstitialId'),
})

/** The documents' addresses by name. A null counts as given, and empty. */
const readProtocols = (value: unknown) => isObject(value)
  ? Object.fromEntries(Object.entries(value).map(([key, link]) => [key, link === null ? '' : textOf(link)]))
  : null

/**
 * Drops positions whose value is no list, so one that is present holds an array, perhaps an empty
 * one. Without a menus object the whole is null, which menuItems bridges.
 */
const readMenus = (value: unknown) => isObject(value)
  ? Object.fromEntries(Object.entries(value).filter(([, list]) => Array.isArray(list)).map(([key, list]) => [key, recordsOf(list, readMenuItem)]))
  : null

/** Integers are taken from texts too. A value of the wrong kind counts as absent: the app starts with all the others. */
function fromJson(json: unknown) {
  // A list, null or a text as the whole reply ends here with a TypeError, which the caller has to
  // catch; values of the wrong kind further down become null.
  const from = new JsonObject(json, true)
  // Read ahead, as the address fields below prefer it. ?? lets '' stand: { privacy_policy: null }
  // gives '' and hides privacyPolicyUrl, whereas a missing key falls back on that field.
  const protocols = readProtocols(from.get('protocols'))
  // Read ahead, because an empty list becomes null below: a rankTypes that isn't null has at least
  // one entry. payChannels differs, there [] means none.
  const rankTypes = recordsOf(from.get('rankTypes'), readDictItem)
  return {
    mustLogin: from.bool('mustLogin'),
    inviteFriend: from.asText('inviteFriend'),
    invite: from.object('invite', invite => ({ url: invite.text('url'), umengAppKey: invite.text('umengAppKey') })),
    protocolStyle: from.asInt('protocolStyle'),
    loginStyle: from.asInt('loginStyle'),
    appVersion: from.text('appVersion'),
    privacyPolicyUrl: protocols?.privacy_policy ?? from.text('privacyPolicyUrl'),
    userAgreementUrl: protocols?.user_agreement ?? from.text('userAgreementUrl'),
    personalInfoCollectionUrl: protocols?.personal_info_collection ?? from.text('personalInfoCollectionUrl'),
    personalInfoSharingUrl: protocols?.personal_info_sharing ?? from.text('personalInfoSharingUrl'),
    channelCode: from.text('channelCode'),
    appId: from.text('appId'),
    sdks: from.object('sdks', sdks => ({ onclick: sdks.object('onclick', readOnclick) })),
    protocols,
    antiFraudGuide: from.bool('antiFraudGuide'),
    antiFraudGuideImg: from.text('antiFraudGuideImg'),
    businessLicenseImg: from.text('businessLicenseImg'),
    hrServiceLicenseImg: from.text('hrServiceLicenseImg'),
    detailsBrowseBubble: from.asInt('detailsBrowseBubble'),
    pushSwitch: from.asInt('pushSwitch'),
    pushFrequency: from.asInt('pushFrequency'),
    startPushFrequency: from.asInt('startPushFrequency'),
    menus: readMenus(from.get('menus')),
    homeRecPopupStyle: from.asInt('homeRecPopupStyle'),
    homeRecPopupSize: from.asInt('homeRecPopupSize'),
    timestamp: from.asInt('timestamp'),
    aiImUserId: from.text('aiImUserId'),
    aiImUserSig: from.text('aiImUserSig'),
    identitySwitch: from.asInt('identitySwitch'),
    adConfig: from.object('adConfig', readAds),
    payChannels: recordsOf(from.get('payChannels'), readPayChannel),
    detailsPerPersonPushSwitch: from.asInt('detailsPerPersonPushSwitch'),
    ranksEnabled: from.bool('ranksEnabled'),
    rankTypes: rankTypes.length ? rankTypes : null,
    imContactConsentSwitch: from.asInt('imContactConsentSwitch'),
    withdrawConfig: {
      amountOptions: from.object('withdrawConfig', withdraw => recordsOf(withdraw.get('amountOptions'), readAmountOption))
        ?.sort((a, b) => a.sort - b.sort) ?? [],
    },
    activityRule: protocols?.activity_rule ?? null,
    activitySwitch: from.asInt('activitySwitch'),
    searchSwitch: from.asInt('searchSwitch'),
    noticePushFrequency: from.asInt('noticePushFrequency'),
    walletUrl: from.text('walletUrl'),
    rewardTaskEnabled: from.bool('rewardTaskEnabled'),
    rewardTaskUrl: from.text('rewardTaskUrl'),
    projectShareUrl: from.text('projectShareUrl'),
    projectShareEnabled: from.bool('projectShareEnabled'),
    customerServiceLink: from.text('customerServiceLink'),
    rechargeEnabled: from.bool('rechargeEnabled'),
    homeFloatIcon: from.object('homeFloatIcon', icon => ({ enabled: icon.asInt('enabled'), type: icon.text('type'), value: icon.text('value') })),
  }
}

/** What the back end decides about the app: switches, links, frequencies, menus, SDK settings. */
export type RemoteAppConfig = ReturnType<typeof fromJson>

/**
 * Shares its name with the type above, so one import brings both the record's type and its
 * functions.
 */
export const RemoteAppConfig = {
  fromJson,

  // One [] covers three gaps, no configuration yet, no menus and no such position, so callers can
  // go through the result without a check.
  menuItems: (config: RemoteAppConfig | undefined, position: MenuPosition): ConfigMenuItem[] =>
    config?.menus?.[position] ?? [],

  // An adId of null or '' doesn't count. Of the entries 5, one with adId '' and one with adId
  // 'slot', the third is returned; without a usable one the result is undefined.
  firstAdMenuItem: (config: RemoteAppConfig | undefined, position: MenuPosition): ConfigMenuItem | undefined =>
    RemoteAppConfig.menuItems(config, position).find(item => item.adConfig?.adId),

  // Takes the first entry in the reply's own order, without regard to sort; undefined when there
  // is none.
  homeRecPopupItem: (config: RemoteAppConfig | undefined): ConfigMenuItem | undefined =>
    RemoteAppConfig.menuItems(config, 'home_rec_popup')[0],

  // A feedId of '' means no feed ad, just as null does.
  hasFeedAd: (config: RemoteAppConfig | undefined): boolean => Boolean(config?.adConfig?.feedId),

  toJson(config: RemoteAppConfig): Record<string, unknown> {
    // Lists what is left out, so a field newly added to fromJson gets into the result unless it is
    // named here. Whoever stores the result has to remove what is secret, as DeviceConfigService
    // does with aiImUserSig. The copy is shallow: nested objects are shared with config.
    const { identitySwitch, payChannels, detailsPerPersonPushSwitch, ranksEnabled, rankTypes, withdrawConfig, ...kept } = config
    return kept
  },
}
