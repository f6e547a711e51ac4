import { readFile } from 'node:fs/promises'
import { serve } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { createSandbox } from './sandbox'
import { SMS_CODE } from './world'

process.loadEnvFile('.env')
const port = Number(process.env.PORT ?? 4180)
const { app, world } = createSandbox()

app.use(serveStatic({ root: 'dist' }))
app.get('*', async context => context.html(await readFile('dist/index.html', 'utf8')))

serve({ fetch: app.fetch, port }, () => {
  const [person] = world.people
  console.log(`
  http://localhost:${port}

  手机号 ${person!.phone}，密码 ${person!.password}；任意手机号均可用验证码 ${SMS_CODE} 登录
`)
})
