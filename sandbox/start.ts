/*
 * Starts the sandbox for use by hand and prints its addresses and a login.
 */
import { lanAddresses, selfSignedCertificate } from './certificate'
import { playPublishers } from './conversations/publishers'
import { SMS_CODE } from './people/login'
import { recommendProjects } from './projects/recommendations'
import { reviewProjects } from './publishing/review'
import { serveApp } from './serve'

const certificate = process.env.HTTPS ? await selfSignedCertificate() : undefined     // for a try on a real phone
const { url, world } = await serveApp(Number(process.env.PORT ?? 4180), { certificate })
// These three act on the world by themselves. `createSandbox` leaves them out, so tests stay still
// unless they ask for one.
recommendProjects(world)
playPublishers(world)
reviewProjects(world)
/**
 * Other devices' addresses are listed just with a certificate.
 */
const addresses = [url, ...certificate ? lanAddresses().map(address => url.replace('localhost', address)) : []]
const [person] = world.people
console.log(`
  ${addresses.join('\n  ')}
  ${url}/sandbox/ 控制台：推送、快捷方式、登录过期、请求失败……

  手机号 ${person!.phone}，密码 ${person!.password}；任意手机号均可用验证码 ${SMS_CODE} 登录
`)
