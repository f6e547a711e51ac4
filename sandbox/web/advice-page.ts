import { html } from 'hono/html'
import type { Advice } from '../pictures/drawings/advice'

/** Something to read. A project's page leads into the app, unless the app shows it already. */
export const advicePage = ({ title, lead, motif, sections }: Advice, projectId?: string) => html`<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=375">
<title>${title}</title>
<style>
  body { margin: 0; padding-bottom: 88px; background: #f5f6f4; color: #222; font: 14px/1.7 'PingFang SC', 'Noto Sans SC', 'Noto Sans CJK SC', sans-serif }
  img { display: block; width: 100% }
  header, section { padding: 16px }
  h1 { margin: 0; font-size: 22px; line-height: 1.4 }
  header p { margin: 4px 0 0; color: #11804b }
  section { margin: 0 12px 8px; border-radius: 12px; background: #fff }
  h2 { margin: 0 0 4px; font-size: 15px }
  section p { margin: 0; color: #666 }
  a { position: fixed; inset: auto 24px 24px; border-radius: 24px; background: linear-gradient(90deg, #11804b, #74c641) }
  a { color: #fff; font-size: 16px; font-weight: 500; line-height: 48px; text-align: center; text-decoration: none }
  a:active { opacity: .8 }
</style>
</head>
<body>
<img src="/sandbox/cover/${motif}-${encodeURIComponent(title)}-750x420.png" alt="">
<header><h1>${title}</h1><p>${lead}</p></header>
${sections.map(([heading, text]) => html`<section><h2>${heading}</h2><p>${text}</p></section>`)}
${projectId && html`<a href="/job/detail?id=${encodeURIComponent(projectId)}">打开 App 报名</a>
<script>if (self !== top) document.querySelector('a').remove()</script>`}
</body>
</html>`
