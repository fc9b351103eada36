// biome-ignore format: a list of names reads better as a block
export const BIXOLON_PRINTER_MODELS: readonly string[] = [
  'SRP-350IIOBE', 'SRP-350III', 'SRP-352III', 'SRP-350V', 'SRP-352V', 'SRP-350plusIII', 'SRP-352plusIII',
  'SRP-350plusV', 'SRP-352plusV', 'SRP-380', 'SRP-382', 'SRP-383', 'SRP-380II', 'SRP-382II', 'SRP-340II',
  'SRP-342II', 'SRP-Q200', 'SRP-Q300', 'SRP-Q302', 'SRP-Q300II', 'SRP-QE300', 'SRP-QE302', 'SRP-E300', 'SRP-E302',
  'SRP-B300', 'SRP-330II', 'SRP-332II', 'SRP-330III', 'SRP-332III', 'SRP-S200', 'SRP-S300', 'SRP-S320', 'SRP-S3000',
  'SRP-F310', 'SRP-F312', 'SRP-F310II', 'SRP-F312II', 'SRP-F313II', 'SRP-275III', 'BK3-2', 'BK3-3', 'SMB6350',
  'SLP X-Series', 'SLP-DX420', 'SPP-L410II', 'XM7-40',
];
