/*
 * Times how long a Controller subclass with many methods takes to construct, in five rounds.
 */
import { test } from 'vitest'
import { writeFileSync } from 'node:fs'
import { Controller } from '@/core/controller'
class A extends Controller { a(){} b(){} c(){} d(){} e(){} f(){} g(){} h(){} i(){} j(){} k(){} l(){} m(){} n(){} o(){} }
class B extends A { override a(){} p(){} q(){} r(){} s(){} t(){} u(){} v(){} w(){} x(){} y(){} }
// Milliseconds for 10,000 objects divided by 10 are microseconds for one: a round of 50 ms is
// written as 5 us.
test('x', () => { let o=''; for (let i=0;i<5;i++){ const t=performance.now(); for (let n=0;n<10000;n++) new B(); o+=((performance.now()-t)/10)+' us\n' } writeFileSync('/tmp/facts-bench.txt', o) })
