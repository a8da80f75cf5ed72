#include "morvex-numeric/src/kernel/kernels.hpp"

#include <gtest/gtest.h>
#include <random>

namespace morvex_numeric::kernel {
namespace {

TEST(Kernels, Start) {
  const LimbVector a = {~0ull, ~0ull, ~0ull}, b = {3, 0, ~0ull};
  EXPECT_EQ(div_rem(mul(a, b), b).first, a);
  EXPECT_EQ(gcd_limbs_raw(mul(a, b), b), b);
  std::mt19937_64 g(1);
  auto rnd=[&](size_t n){ LimbVector v(n); for(auto&x:v) switch(g()%6){case 0:x=0;break;case 1:x=1;break;case 2:x=1ull<<63;break;case 3:x=~0ull;break;default:x=g();} if(!v.back())v.back()=1; return v;};
  for(int i=0;i<2000;i++){
    LimbVector x=rnd(1+g()%(i%10?50:400)), y=rnd(1+g()%(i%10?50:400)), r=rnd(1+g()%y.size());
    if(i%4==0){ LimbVector u=x,v=y; while(!is_zero(v)){ auto t=div_rem(u,v).second; u=v; v=t;} ASSERT_EQ(gcd_limbs_raw(x,y),u)<<i; ASSERT_EQ(gcd_limbs_raw(mul(x,r),mul(y,r)),mul(u,r)); }
    // plain product
    LimbVector p(x.size()+y.size());
    for(size_t j=0;j<y.size();j++){ unsigned __int128 c=0; for(size_t k=0;k<x.size();k++){ c+=(unsigned __int128)x[k]*y[j]+p[j+k]; p[j+k]=(Limb)c; c>>=64;} p[j+x.size()]=(Limb)c;}
    if(!p.back())p.pop_back();
    ASSERT_EQ(mul(x,y),p)<<i<<" "<<x.size()<<" "<<y.size();
    ASSERT_EQ(mul(x,x),mul(x,LimbVector(x)));
    if(cmp_slice(r,y)>=0) r=sub_n(r,y); if(cmp_slice(r,y)>=0) continue;
    auto [q,s]=div_rem(add_n(p,r),y);
    ASSERT_EQ(q,x)<<i<<" "<<x.size()<<" "<<y.size(); ASSERT_EQ(s,r);
  }
}

}  // namespace
}  // namespace morvex_numeric::kernel
