import type { Servers } from '../endpoint'

/** By the name that the configuration gives, and by the id under which the app looks without one. */
const titles: Record<string, string> = {
  'privacy': '隐私政策',
  '14a113088e364ddab2c6cb127f55adeb': '隐私政策',
  'agreement': '用户服务协议',
  '577c3a7dea7070dd8a08ee6b5ee21a66': '用户服务协议',
  'collection': '用户信息收集清单',
  '1259e65b44ee2553bb2344c29aeeab02': '用户信息收集清单',
  'sharing': '用户信息共享清单',
  '610e41c085b807288e89be7e33c27458': '用户信息共享清单',
  'cancellation': '注销协议',
  'community': '社区管理规范',
  'about': '关于我们',
  'recharge': '充值订单协议条款',
  'notice': '平台公告',
}

/** The legal documents and notices, short. */
export function documents({ web }: Servers) {
  web.get('/api/app/protocol/:file', context => {
    const title = titles[context.req.param('file').replace('.html', '')] ?? '服务协议'
    return context.html(`<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=375">
<title>${title}</title><style>body{margin:0;padding:20px;font:14px/1.8 sans-serif;color:#444}h1{font-size:18px;color:#222}</style>
<h1>${title}</h1><p>本文件用于演示环境，不构成任何法律约束。</p>
${Array.from({ length: 12 }, (_, i) => `<p>${i + 1}. 我们重视您的权益。在使用本服务前，请您仔细阅读${title}的各项条款。</p>`).join('')}</html>`)
  })
}
