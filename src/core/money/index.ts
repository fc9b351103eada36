export * from './arithmetic';
export * from './companyMoney';
export {
  CURRENCY_SYMBOLS,
  currencyNumber,
  currencyPrecision,
  knownCurrency,
  type MoneySettings,
  moneySettingsFor,
} from './currencies';
export {
  type Fraction,
  fractionOf,
  roundFraction,
  roundParts,
  sumFractions,
  times,
} from './fraction';
export * from './texts';
