/** Vant's fields in the app's colours. Pages take them from here, so that their styles always come along. */
import 'vant/es/style/css-variables.css'
import 'vant/es/cell/index.css'
import 'vant/es/cell-group/index.css'
import 'vant/es/field/index.css'
import 'vant/es/radio/index.css'
import 'vant/es/radio-group/index.css'
import 'vant/es/switch/index.css'
import './fields.css'

export { default as CellGroup } from 'vant/es/cell-group/CellGroup'
export { default as Cell } from 'vant/es/cell/Cell'
export { default as Field } from 'vant/es/field/Field'
export { default as RadioGroup } from 'vant/es/radio-group/RadioGroup'
export { default as Radio } from 'vant/es/radio/Radio'
export { default as Switch } from 'vant/es/switch/Switch'

/** A field's `formatter` for numbers. Unlike `maxlength`, it counts what a paste leaves: "+86 138-0013-8000" is not cut too early. */
export const digits = (longest: number) => (text: string) => text.normalize('NFKC').replace(/\D/g, '').slice(0, longest)
