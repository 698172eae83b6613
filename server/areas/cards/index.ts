import './rules.ts'
import './topUpRules.ts'
import './packageCatalogue.ts'
import './packageRules.ts'
