import './goods.ts'
import './prices.ts'
import './delivery.ts'
import './settings.ts'
