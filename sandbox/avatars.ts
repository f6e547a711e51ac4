/*
 * Draws avatars as SVG on request, from nothing but the person's id and nickname.
 */
import type { Hono } from 'hono'
import type { World } from './world'

const colours = ['#11804b', '#e08a2e', '#3b82c4', '#c2557a', '#7a66c9', '#2a9d8f']

/** A person's first character on a colour of their own. */
export function avatars(app: Hono, world: World) {
  app.get('/sandbox/avatar/:file', context => {
    // parseInt stops at the first character that isn't a digit, so 12.svg gives 12.
    const id = parseInt(context.req.param('file'))
    // Skips emoji and punctuation; a letter or digit needs no escaping in the SVG. Without a match
    // the picture is just the colour.
    const [character = ''] = /[\p{L}\p{N}]/u.exec(world.people.find(person => person.id === id)?.nickname ?? '') ?? []
    // The remainder picks the colour: id 8 of six colours gives index 2.
    return context.body(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="${colours[id % colours.length]}"/>
<text x="48" y="64" text-anchor="middle" font-size="44" font-family="sans-serif" fill="#fff">${character}</text></svg>`, 200, { 'Content-Type': 'image/svg+xml' })
  })
}
