import type { Platform } from './index'

/**
 * Gives a release what the phone around it has: `platform.wechat = …` a whole service, `platform.app.exit = …` a part of one.
 * It runs before the app starts, once this module has loaded, which may `await` a bridge to the phone.
 *
 * What stays untouched, the browser does. It has no `im`, `wechat`, `alipay`, `oneClickLogin`, `analytics`, `ads`, `steps` and `updates`,
 * and no service that sends `push`es: without its host, the app does without them.
 *
 * Nor does it notify of messages by itself. A host whose phone leaves that to the app's page may call `notify`, `takeBack` and `holdInView`
 * of `phone/notifications.ts`, as `sandbox-phone/push.ts` does.
 */
export function equip(_platform: Platform) {}
