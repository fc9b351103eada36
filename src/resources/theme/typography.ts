/** Each weight is a family of its own: a text picks its weight by family, never by `font-weight`. */
export const FONT_WEIGHTS = {
  Lexend: 400,
  'Lexend-Thin': 100,
  'Lexend-ExtraLight': 200,
  'Lexend-Light': 300,
  'Lexend-Regular': 400,
  'Lexend-Medium': 500,
  'Lexend-SemiBold': 600,
  'Lexend-Bold': 700,
  'Lexend-ExtraBold': 800,
  'Lexend-Black': 900,
};

interface TextStyle {
  fontFamily: keyof typeof FONT_WEIGHTS;
  fontSize: number;
}

export const typography = {
  /** The one figure that a screen is about: what is due, the change. */
  display: { fontFamily: 'Lexend-Bold', fontSize: 40 },
  titleLarge: { fontFamily: 'Lexend-Bold', fontSize: 30 },
  total: { fontFamily: 'Lexend-Bold', fontSize: 28 },
  title: { fontFamily: 'Lexend-Bold', fontSize: 26 },
  titleSmall: { fontFamily: 'Lexend-Bold', fontSize: 25 },
  headingOne: { fontFamily: 'Lexend', fontSize: 20 },
  headingOneBlack: { fontFamily: 'Lexend-Black', fontSize: 20 },
  headingOneBold: { fontFamily: 'Lexend-Bold', fontSize: 20 },
  headingTwo: { fontFamily: 'Lexend', fontSize: 16 },
  headingTwoBold: { fontFamily: 'Lexend-Bold', fontSize: 16 },
  normal: { fontFamily: 'Lexend', fontSize: 14 },
  normalMedium: { fontFamily: 'Lexend-Medium', fontSize: 14 },
  normalBold: { fontFamily: 'Lexend-Bold', fontSize: 14 },
  pinInput: { fontFamily: 'Lexend', fontSize: 20 },
  smallerResp: { fontFamily: 'Lexend-Medium', fontSize: 9 },
  smallerRespBold: { fontFamily: 'Lexend-Bold', fontSize: 9 },
  biggerResp: { fontFamily: 'Lexend-Medium', fontSize: 12 },
  biggerRespBold: { fontFamily: 'Lexend-Bold', fontSize: 12 },
} satisfies Record<string, TextStyle>;
