const files = import.meta.glob<string>('@/assets/activity/*.svg', { eager: true, query: '?no-inline', import: 'default' })
const pictures = new Map(Object.entries(files).map(([path, url]) => [path.slice(path.lastIndexOf('/') + 1), url]))

/** The names by which back ends know pictures from before there were drawings. */
const earlierNames = new Map([
  ['8e267de4f9fb21272a4afc0b3bf8a5da.webp', 'coin.svg'],
  ['4ee894de47cdbc1826d4398fb5007907.webp', 'coin.svg'],
  ['173ad4f173c0b00d25d628aff034ce46.webp', 'coin.svg'],
  ['7b5d51e6bb591e24210dd3cf7d0bf5d8.webp', 'coins.svg'],
  ['1074d40b324a328b3ec7b9f71a9d1c8a.webp', 'ingot.svg'],
  ['f5e26a1829182d3f50210d9c201649e4.webp', 'packet.svg'],
  ['065f0cf72c4bd587bde654182e86c4b1.webp', 'gift.svg'],
  ['ba39b46d5ca4fc0c3be7a4979d1e2970.webp', 'chest.svg'],
  ['f4169cfd9395e3d979d9db1b29fa9b99.png', 'piggy-bank.svg'],
  ['7f6d6bdab4d0c7d35cae3c678000af7a.webp', 'money-task.svg'],
  ['d39a47e360f00c5111956e88358f6baa.webp', 'flip.svg'],
])

/** The address of a picture that a server names: one of the web, or one of the app's own by its file's name. Nothing for any other. */
export const pictureUrl = (name: string) => name.startsWith('http') ? name : pictures.get(earlierNames.get(name) ?? name)
