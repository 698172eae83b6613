import './goods.ts'
import './prices.ts'
import './delivery.ts'
