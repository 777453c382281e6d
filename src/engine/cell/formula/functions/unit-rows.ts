/**
 * Units by the quantity that they measure. A row contains the names of a unit, its size in the first unit, and for
 * temperatures the number that is added before multiplying. "+" allows decimal prefixes, "2+" and "3+" allow those of a
 * square or a cube, and "*" also allows binary prefixes.
 */
export const unitRows = {
  mass: `
g 1 +
sg 14593.902937206364
lbm 453.59237
u 1.6605390666e-24 +
ozm 28.349523125
grain 0.06479891
cwt,shweight 45359.237
uk_cwt,lcwt,hweight 50802.34544
stone 6350.29318
ton 907184.74
uk_ton,LTON,brton 1016046.9088`,
  distance: `
m 1 +
mi 1609.344
Nmi 1852
in 0.0254
ft 0.3048
yd 0.9144
ang 1e-10 +
ell 1.143
ly 9460730472580800 +
parsec,pc 30856775814913670 +
Picapt,Pica 0.00035277777777777776
pica 0.004233333333333333
survey_mi 1609.3472186944375`,
  time: `
sec,s 1 +
yr 31557600
day,d 86400
hr 3600
mn,min 60`,
  pressure: `
Pa,p 1 +
atm,at 101325 +
mmHg 133.322 +
psi 6894.757293168361
Torr 133.32236842105263`,
  force: `
N 1 +
dyn,dy 1e-5 +
lbf 4.4482216152605
pond 0.00980665 +`,
  energy: `
J 1 +
e 1e-7 +
c 4.184 +
cal 4.1868 +
eV,ev 1.602176634e-19 +
HPh,hh 2684519.5376961729
Wh,wh 3600 +
flb 1.3558179483314004
BTU,btu 1055.05585262`,
  power: `
W,w 1 +
HP,h 745.6998715822702
PS 735.49875`,
  magnetism: `
T 1 +
ga 1e-4 +`,
  temperature: `
K,kel 1 +
C,cel 1 273.15
F,fah 0.5555555555555556 459.67
Rank 0.5555555555555556
Reau 1.25 218.52`,
  volume: `
m3,m^3 1 3+
l,L,lt 0.001 +
tsp 4.92892159375e-6
tspm 5e-6
tbs 1.478676478125e-5
oz 2.95735295625e-5
cup 0.0002365882365
pt,us_pt 0.000473176473
uk_pt 0.00056826125
qt 0.000946352946
uk_qt 0.0011365225
gal 0.003785411784
uk_gal 0.00454609
ang3,ang^3 1e-30 3+
barrel 0.158987294928
bushel 0.03523907016688
ft3,ft^3 0.028316846592
in3,in^3 1.6387064e-5
ly3,ly^3 8.467866646237152e47
mi3,mi^3 4168181825.440579584
yd3,yd^3 0.764554857984
Nmi3,Nmi^3 6352182208
Picapt3,Picapt^3,Pica3,Pica^3 4.390395661865569e-11
GRT,regton 2.8316846592
MTON 1.13267386368`,
  area: `
m2,m^2 1 2+
uk_acre 4046.8564224
us_acre 4046.872609874252
ang2,ang^2 1e-20 2+
ar 100 +
ft2,ft^2 0.09290304
ha 10000
in2,in^2 0.00064516
ly2,ly^2 8.950542106761008e31
Morgen 2500
mi2,mi^2 2589988.110336
Nmi2,Nmi^2 3429904
Picapt2,Picapt^2,Pica2,Pica^2 1.2445216049382715e-7
yd2,yd^2 0.83612736`,
  information: `
bit 1 *
byte 8 *`,
  speed: `
m/s,m/sec 1 +
m/h,m/hr 0.0002777777777777778 +
mph 0.44704
kn 0.5144444444444445
admkn 0.5147733333333333`,
} as const

export const decimalPrefixes =
  'Y 1e24 Z 1e21 E 1e18 P 1e15 T 1e12 G 1e9 M 1e6 k 1e3 h 1e2 da 1e1 e 1e1 d 1e-1 c 1e-2 m 1e-3 u 1e-6 n 1e-9 p 1e-12 f 1e-15 a 1e-18 z 1e-21 y 1e-24'

/** Binary prefixes. The first one means 1024, and each further one is 1024 times as large as the one before. */
export const binaryPrefixes = 'ki Mi Gi Ti Pi Ei Zi Yi'
